/*
 * Computes shape functions, their derivatives and the weights that carry stress point results to
 * the nodes. The formulas are templates: with double they give values, with TDual local
 * derivatives too. Tabulate evaluates them at the stress points at compile time and stores them
 * with an extrapolation matrix in the constinit objects. At run time the functions at the end
 * combine local derivatives with an element's node coordinates. The order of the stress points in
 * a Tabulate list must match the columns of its matrix, and the order of the formulas the
 * element's node numbers.
 */
#include "model/elements/ShapeFunctions.h"

#include "core/math/Tolerances.h"

#include <algorithm>
#include <initializer_list>

namespace {
// A value with its derivatives by Xi, Eta and Zeta. The formulas below are written once, for any number type;
// with this one they also give the derivatives.
struct TDual
{
    double Value = 0;
    TGradient Gradient{};

    // A plain number is a constant, so its gradient stays zero. The formulas rely on this when
    // they write T(1) or T(4).
    constexpr TDual(double Value = 0) : Value(Value) {}
    constexpr TDual(double Value, const TGradient& Gradient) : Value(Value), Gradient(Gradient) {}

    friend constexpr TDual operator+(const TDual& A, const TDual& B)
    {
        return Combine(A.Value + B.Value, 1, A, 1, B);
    }
    friend constexpr TDual operator-(const TDual& A, const TDual& B)
    {
        return Combine(A.Value - B.Value, 1, A, -1, B);
    }
    // The product rule: each gradient is weighted with the other factor's value. Xi * Xi at 0.5
    // gives the value 0.25 and the Xi derivative 0.5 + 0.5 = 1. There is no division operator,
    // which is why the formulas multiply by constants such as T(1. / 6).
    friend constexpr TDual operator*(const TDual& A, const TDual& B)
    {
        return Combine(A.Value * B.Value, B.Value, A, A.Value, B);
    }

private:
    static constexpr TDual Combine(double Value, double FactorA, const TDual& A, double FactorB,
                                   const TDual& B)
    {
        TDual Result(Value);
        for (int Axis = 0; Axis < 3; ++Axis)
            Result.Gradient[Axis] = FactorA * A.Gradient[Axis] + FactorB * B.Gradient[Axis];
        return Result;
    }
};

// One size for all elements. Entries past an element's own nodes are value-initialised, so their
// values and derivatives are zero.
template <typename T> using TValues = std::array<T, 15>;

// --- The shape functions. A, B and C are the area coordinates of corners 1, 2 and 3 of a triangle.

struct TTri3
{
    template <typename T> static constexpr TValues<T> Values(T Xi, T Eta, T)
    {
        return {T(1) - Xi - Eta, Xi, Eta};
    }
};

struct TTri6
{
    template <typename T> static constexpr TValues<T> Values(T Xi, T Eta, T)
    {
        const T A = T(1) - Xi - Eta;
        // One at its own corner (X = 1), zero where X is 0 or 0.5, which covers the other five
        // nodes. The middles use 4XY, which is 4 x 0.5 x 0.5 = 1 at their own node.
        const auto Corner = [](T X) { return X * (T(2) * X - T(1)); };
        return {Corner(A), Corner(Xi), Corner(Eta), T(4) * Xi * A, T(4) * Xi * Eta, T(4) * Eta * A};
    }
};

struct TTri15
{
    template <typename T> static constexpr TValues<T> Values(T B, T C, T)
    {
        const T A = T(1) - B - C;
        // The factors vanish at X = 0, 0.25, 0.5 and 0.75, the X of the other fourteen nodes. At X
        // = 1 the product is 1 x 3 x 2 x 1 = 6, hence the sixth.
        const auto Corner = [](T X) {
            return T(1. / 6) * X * (T(4) * X - T(1)) * (T(4) * X - T(2)) * (T(4) * X - T(3));
        };
        const auto Middle = [](T X, T Y) { return T(4) * X * Y * (T(4) * X - T(1)) * (T(4) * Y - T(1)); };
        // On the side X-Y, near X.
        const auto Quarter = [](T X, T Y) {
            // Not symmetric: the first argument is the nearer corner. At X = 0.75, Y = 0.25 it
            // gives 8/3 x 0.1875 x 2 x 1 = 1, and it vanishes at X = 0.25 and 0.5. Swapped
            // arguments would swap nodes such as 6 and 7.
            return T(8. / 3) * X * Y * (T(4) * X - T(1)) * (T(4) * X - T(2));
        };
        // A * B * C is zero on the whole outline, and the last factor is zero at the two inner
        // nodes where X is 0.25. At its own node X is 0.5: 32 x 0.5 x 0.25 x 0.25 x 1 = 1.
        const auto Inside = [&](T X) { return T(32) * A * B * C * (T(4) * X - T(1)); };
        return {Corner(A),     Corner(B),     Corner(C),     Middle(A, B),  Middle(B, C),
                Middle(C, A),  Quarter(A, B), Quarter(B, A), Quarter(B, C), Quarter(C, B),
                Quarter(C, A), Quarter(A, C), Inside(A),     Inside(B),     Inside(C)};
    }
};

struct TTetra4
{
    template <typename T> static constexpr TValues<T> Values(T Xi, T Eta, T Zeta)
    {
        // Zeta comes before Xi and Eta because corner 1 of the tetrahedron lies on the Zeta axis.
        return {T(1) - Xi - Eta - Zeta, Zeta, Xi, Eta};
    }
};

struct TTetra10
{
    template <typename T> static constexpr TValues<T> Values(T Xi, T Eta, T Zeta)
    {
        // The area coordinate idea in a volume: L is one at corner 0 and zero on the opposite
        // face. The middles follow the edge order 0-1, 1-2, 0-2, 0-3, 1-3, 2-3.
        const T L = T(1) - Xi - Eta - Zeta;
        const auto Corner = [](T X) { return X * (T(2) * X - T(1)); };
        return {Corner(L),        Corner(Zeta),  Corner(Xi),     Corner(Eta),       T(4) * L * Zeta,
                T(4) * Zeta * Xi, T(4) * L * Xi, T(4) * L * Eta, T(4) * Zeta * Eta, T(4) * Eta * Xi};
    }
};

struct TPrism15
{
    template <typename T> static constexpr TValues<T> Values(T Xi, T Eta, T Z)
    {
        const T L = T(1) - Xi - Eta;
        const T Below = T(1) - Z;
        const T Above = T(1) + Z;
        // Z runs from -1 at the bottom to 1 at the top. This product is one halfway and zero at
        // both ends, as the vertical edges' middle nodes need.
        const T Between = Below * Above;
        // X is the corner's area coordinate.
        const auto Bottom = [&](T X) { return T(-0.5) * X * Below * (Z + T(2) - T(2) * X); };
        // At the corner itself, X = 1 and Z = 1, this is -0.5 x 1 x 2 x (0 - 1) = 1. The last
        // factor makes it zero at the middle of the vertical edge (X = 1, Z = 0) and of the top
        // edges (X = 0.5, Z = 1). Bottom is its mirror image in Z.
        const auto Top = [&](T X) { return T(-0.5) * X * Above * (T(2) - T(2) * X - Z); };
        return {Bottom(L),
                Bottom(Xi),
                Bottom(Eta),
                Top(L),
                Top(Xi),
                Top(Eta),
                T(2) * Xi * L * Below,
                T(2) * Xi * Eta * Below,
                T(2) * Eta * L * Below,
                L * Between,
                Xi * Between,
                Eta * Between,
                T(2) * Xi * L * Above,
                T(2) * Xi * Eta * Above,
                T(2) * Eta * L * Above};
    }
};

template <typename TElement> constexpr TShapeArray ShapeValues(const TLocalPos& P)
{
    return TElement::template Values<double>(P.Xi, P.Eta, P.Zeta);
}

template <typename TElement> constexpr TShapeDerivativeArray ShapeDerivatives(const TLocalPos& P)
{
    // Each coordinate enters with a derivative of one by itself and zero by the others; the
    // arithmetic carries these through the formula. The flat elements ignore Zeta, so their third
    // derivative is zero.
    const TValues<TDual> Values =
        TElement::template Values<TDual>({P.Xi, {1, 0, 0}}, {P.Eta, {0, 1, 0}}, {P.Zeta, {0, 0, 1}});
    TShapeDerivativeArray Result{};
    for (std::size_t Node = 0; Node < Values.size(); ++Node)
        Result[Node] = Values[Node].Gradient;
    return Result;
}

template <typename TElement>
constexpr TSvkShapeFunctions Tabulate(std::initializer_list<TLocalPos> StressPoints,
                                      const TExtrapolationMatrix& Extrapolation)
{
    // Positional initialisation: the entries must follow the member order of TSvkShapeFunctions.
    // The last one stays empty here and is filled by WithSideMiddles for the wedge.
    TSvkShapeFunctions Result{
        ShapeValues<TElement>, ShapeDerivatives<TElement>, {}, {}, {}, Extrapolation, {}};
    int Index = 0;
    for (const TLocalPos& P : StressPoints) {
        Result.StressPointPositions[Index] = P;
        Result.StressPointValues[Index] = ShapeValues<TElement>(P);
        Result.StressPointDerivatives[Index] = ShapeDerivatives<TElement>(P);
        ++Index;
    }
    return Result;
}

// --- Extrapolation from stress points to nodes

constexpr TExtrapolationMatrix ExtrapolateConstant(int NodeCount)
{
    // With a single stress point its value holds for the whole element, so column 0 has weight one
    // at the element's nodes.
    TExtrapolationMatrix Result{};
    for (int Node = 0; Node < NodeCount; ++Node)
        Result[Node][0] = 1;
    return Result;
}

// The linear field through the stress points, at the nodes.
constexpr TExtrapolationMatrix ExtrapolateTri6()
{
    // Rows are nodes, columns stress points, and a row adds up to one so that a constant field
    // stays constant. Point 1 lies near corner 2, point 2 near corner 0 and point 3 near corner 1.
    // Point values 1, 3 and 2 give -1/3 + 5 - 2/3 = 4 at corner 0.
    constexpr double N = -1. / 3, F = 5. / 3, H = 2. / 3;
    return {{{N, F, N}, {N, N, F}, {F, N, N}, {N, H, H}, {H, N, H}, {H, H, N}}};
}

// The 15-node triangle's twelve stress points: three near the corners, three inside, six along the sides.
constexpr double P1 = 0.063089014491502, P2 = 0.873821971016996;
// Area coordinates add up to one, so 2 x Q1 + Q2 and R1 + R2 + R3 must both stay 1 when digits are
// changed.
constexpr double Q1 = 0.24928674517091, Q2 = 0.501426509658179;
constexpr double R1 = 0.053145049844816, R2 = 0.310352451033785, R3 = 0.636502499121399;
constexpr std::initializer_list<TLocalPos> StressPointsTri15 = {
    {P1, P2, 0}, {P1, P1, 0}, {P2, P1, 0}, {Q1, Q2, 0}, {Q1, Q1, 0}, {Q2, Q1, 0},
    {R1, R3, 0}, {R1, R2, 0}, {R2, R1, 0}, {R3, R1, 0}, {R3, R2, 0}, {R2, R3, 0}};

// Each node takes the linear field through three stress points near it. In the middle of a side there are two
// such triples, which count equally.
constexpr TExtrapolationMatrix ExtrapolateTri15()
{
    struct TTriple
    {
        TLocalPos Node;
        std::array<int, 3> Points; // from 1
        std::array<int, 3> OrPoints{};
    };
    // Points are numbered by their place in StressPointsTri15, so reordering that list means
    // renumbering here. An omitted second triple is all zeros, which marks it as absent.
    constexpr TTriple Triples[15] = {{{0, 0}, {2, 8, 9}},
                                     {{1, 0}, {3, 10, 11}},
                                     {{0, 1}, {1, 7, 12}},
                                     {{0.5, 0}, {9, 10, 5}, {9, 10, 6}},
                                     {{0.5, 0.5}, {11, 12, 4}, {11, 12, 6}},
                                     {{0, 0.5}, {7, 8, 4}, {7, 8, 5}},
                                     {{0.25, 0}, {2, 9, 8}},
                                     {{0.75, 0}, {3, 10, 11}},
                                     {{0.75, 0.25}, {3, 11, 10}},
                                     {{0.25, 0.75}, {1, 12, 7}},
                                     {{0, 0.75}, {1, 7, 12}},
                                     {{0, 0.25}, {2, 8, 9}},
                                     {{0.25, 0.25}, {4, 5, 6}},
                                     {{0.5, 0.25}, {4, 5, 6}},
                                     {{0.25, 0.5}, {4, 5, 6}}};
    // Twice the signed area. Both the factor two and the sign cancel in the quotients below, so
    // the order of the points within a triple does not matter.
    constexpr auto Area = [](const TLocalPos& A, const TLocalPos& B, const TLocalPos& C) {
        return (B.Xi - A.Xi) * (C.Eta - A.Eta) - (B.Eta - A.Eta) * (C.Xi - A.Xi);
    };
    TExtrapolationMatrix Result{};
    for (int Node = 0; Node < 15; ++Node) {
        const auto& [Place, Points, OrPoints] = Triples[Node];
        const bool HasTwo = OrPoints[0] > 0;
        for (const auto& Triple : {Points, OrPoints}) {
            if (Triple[0] == 0)
                continue;
            const auto At = [](int Point) { return StressPointsTri15.begin()[Point - 1]; };
            const TLocalPos A = At(Triple[0]), B = At(Triple[1]), C = At(Triple[2]);
            // With two triples each contributes half, so the row still adds up to one.
            const double Whole = (HasTwo ? 2 : 1) * Area(A, B, C);
            // The weight of a point is the area left when the node takes its place, over the
            // whole. A node outside the triple gets a negative weight for some point. The sums use
            // += because both triples of a side middle share two points: node 3 uses 9 and 10
            // twice.
            Result[Node][Triple[0] - 1] += Area(Place, B, C) / Whole;
            Result[Node][Triple[1] - 1] += Area(A, Place, C) / Whole;
            Result[Node][Triple[2] - 1] += Area(A, B, Place) / Whole;
        }
    }
    return Result;
}

// The linear field through the four stress points: corner weights for the point's own corner, middle and
// others.
constexpr TExtrapolationMatrix ExtrapolateTetra10()
{
    // Point i lies nearest corner i, so the rows can be read by corner: node 4, the middle of 0-1,
    // has M for the first two points. Rows add up to one: C + 3 x O and 2 x M + 2 x O. M is the
    // mean of C and O.
    constexpr double C = 1.9270509831248424, M = 0.8090169943749475, O = -0.30901699437494745;
    return {{{C, O, O, O},
             {O, C, O, O},
             {O, O, C, O},
             {O, O, O, C},
             {M, M, O, O},
             {O, M, M, O},
             {M, O, M, O},
             {M, O, O, M},
             {O, M, O, M},
             {O, O, M, M}}};
}

// Linear in the triangle of the three stress points of a level, and linear between the levels.
constexpr TExtrapolationMatrix ExtrapolatePrism15()
{
    // Eighteen rows: the 15 nodes, then the centres of side faces 6, 7 and 8. A and B are weights
    // in thirds for the points near corners 1 and 2; C is the level, -1, 0 or 1.
    constexpr int A[18] = {-1, 5, -1, -1, 5, -1, 2, 2, -1, -1, 5, -1, 2, 2, -1, -1, 2, 2};
    constexpr int B[18] = {-1, -1, 5, -1, -1, 5, -1, 2, 2, -1, -1, 5, -1, 2, 2, 2, -1, 2};
    constexpr int C[18] = {-1, -1, -1, 1, 1, 1, -1, -1, -1, 0, 0, 0, 1, 1, 1, 0, 0, 0};
    constexpr double Sqrt3 = 1.7320508075688772;
    TExtrapolationMatrix Result{};
    for (int Node = 0; Node < 18; ++Node) {
        // W is the height measured in stress point levels. The points lie at about 1 / Sqrt3, so
        // the top is at Sqrt3 and the bottom at -Sqrt3.
        const double S = A[Node] / 3., T = B[Node] / 3., W = Sqrt3 * C[Node];
        const double InPlane[3] = {T, 1 - S - T, S};
        for (int Point = 0; Point < 3; ++Point) {
            // The first three points form the lower level, the next three the upper. For node 0, S
            // = T = -1/3 and W = -1.732, so the point below it near corner 0 gets 5/3 x 1.366 =
            // 2.277 and the one above 5/3 x -0.366 = -0.610.
            Result[Node][Point] = InPlane[Point] * (1 - W) / 2;
            Result[Node][Point + 3] = InPlane[Point] * (1 + W) / 2;
        }
    }
    return Result;
}

using TMatrix3 = std::array<std::array<double, 3>, 3>;

// Row: local direction, column: X, Y, Z.
TMatrix3 Jacobian(const TShapeDerivativeArray& LocalDerivatives, std::span<const TSvkPoint> NodeCoords)
{
    // The number of coordinates decides how many nodes take part, so NodeCoords must hold exactly
    // the element's nodes, in the order of the shape functions.
    TMatrix3 Result{};
    for (std::size_t Node = 0; Node < NodeCoords.size(); ++Node)
        for (int Row = 0; Row < 3; ++Row) {
            Result[Row][0] += LocalDerivatives[Node][Row] * NodeCoords[Node].X;
            Result[Row][1] += LocalDerivatives[Node][Row] * NodeCoords[Node].Y;
            Result[Row][2] += LocalDerivatives[Node][Row] * NodeCoords[Node].Z;
        }
    return Result;
}

double Cofactor(const TMatrix3& M, int Row, int Column)
{
    // Taking the next two rows and columns cyclically gives the cofactor its sign, so no
    // alternating factor is needed. R1 and R2 hide the stress point constants of the same name
    // here.
    const int R1 = (Row + 1) % 3, R2 = (Row + 2) % 3, C1 = (Column + 1) % 3, C2 = (Column + 2) % 3;
    return M[R1][C1] * M[R2][C2] - M[R1][C2] * M[R2][C1];
}

double Determinant(const TMatrix3& M)
{
    return M[0][0] * Cofactor(M, 0, 0) + M[0][1] * Cofactor(M, 0, 1) + M[0][2] * Cofactor(M, 0, 2);
}

constexpr TSvkShapeFunctions WithSideMiddles(TSvkShapeFunctions Wedge)
{
    // The order is that of side faces 6, 7 and 8 and of the last three extrapolation rows. At (0,
    // 0.5, 0) the corners 0, 2, 3 and 5 get -0.25 and the middles 8, 9, 11 and 14 get 0.5,
    // together 1.
    Wedge.SideMiddleValues = {Wedge.ShapeValues({0, 0.5, 0}), Wedge.ShapeValues({0.5, 0, 0}),
                              Wedge.ShapeValues({0.5, 0.5, 0})};
    return Wedge;
}

constexpr double Third = 1. / 3;
constexpr double Sixth = 1. / 6;
constexpr double TwoThirds = 2. / 3;
// Must agree with Sqrt3 in ExtrapolatePrism15, which assumes this level.
constexpr double WedgeLevel = 0.57735026921;
// TetraNear + 3 x TetraFar is 1: a stress point is near one corner and equally far from the other
// three.
constexpr double TetraNear = 0.5854101966249684;
constexpr double TetraFar = 0.1381966011250105;
} // namespace

constinit const TSvkShapeFunctions ShapeFunctionsTri3 =
    Tabulate<TTri3>({{Third, Third, 0}}, ExtrapolateConstant(3));
constinit const TSvkShapeFunctions ShapeFunctionsTri6 =
    Tabulate<TTri6>({{Sixth, TwoThirds, 0}, {Sixth, Sixth, 0}, {TwoThirds, Sixth, 0}}, ExtrapolateTri6());
constinit const TSvkShapeFunctions ShapeFunctionsTri15 =
    Tabulate<TTri15>(StressPointsTri15, ExtrapolateTri15());
constinit const TSvkShapeFunctions ShapeFunctionsTetra4 =
    Tabulate<TTetra4>({{0.25, 0.25, 0.25}}, ExtrapolateConstant(4));
constinit const TSvkShapeFunctions ShapeFunctionsTetra10 =
    Tabulate<TTetra10>({{TetraFar, TetraFar, TetraFar},
                        {TetraFar, TetraFar, TetraNear},
                        {TetraNear, TetraFar, TetraFar},
                        {TetraFar, TetraNear, TetraFar}},
                       ExtrapolateTetra10());
constinit const TSvkShapeFunctions ShapeFunctionsPrism15 =
    WithSideMiddles(Tabulate<TPrism15>({{Sixth, TwoThirds, -WedgeLevel},
                                        {Sixth, Sixth, -WedgeLevel},
                                        {TwoThirds, Sixth, -WedgeLevel},
                                        {Sixth, TwoThirds, WedgeLevel},
                                        {Sixth, Sixth, WedgeLevel},
                                        {TwoThirds, Sixth, WedgeLevel}},
                                       ExtrapolatePrism15()));

TShapeDerivativeArray CalcCartesianDerivatives2D(bool IsAxisymmetric, const TShapeArray& Values,
                                                 const TShapeDerivativeArray& LocalDerivatives,
                                                 std::span<const TSvkPoint> NodeCoords)
{
    const TMatrix3 J = Jacobian(LocalDerivatives, NodeCoords);
    // The upper left 2 x 2 part, not Determinant: row 2 is zero for flat elements, which would
    // make the full determinant zero. D divides below, so the element must have an area. The nodes
    // may turn either way, as the sign of D cancels.
    const double D = J[0][0] * J[1][1] - J[0][1] * J[1][0];
    double Radius = 0;
    for (std::size_t Node = 0; Node < NodeCoords.size(); ++Node)
        Radius += Values[Node] * NodeCoords[Node].X;
    // X is the distance to the axis of symmetry. The lower bound keeps the division by Radius
    // defined for a point on the axis.
    Radius = std::max(Radius, MinDivisor);

    TShapeDerivativeArray Result{};
    for (std::size_t Node = 0; Node < NodeCoords.size(); ++Node) {
        const TGradient& Local = LocalDerivatives[Node];
        // The third entry is no derivative by Z: it is the value over the radius, which the strain
        // around the axis needs, and zero for plane models.
        Result[Node] = {(J[1][1] * Local[0] - J[0][1] * Local[1]) / D,
                        (J[0][0] * Local[1] - J[1][0] * Local[0]) / D,
                        IsAxisymmetric ? Values[Node] / Radius : 0};
    }
    return Result;
}

TShapeDerivativeArray CalcCartesianDerivatives3D(const TShapeDerivativeArray& LocalDerivatives,
                                                 std::span<const TSvkPoint> NodeCoords)
{
    const TMatrix3 J = Jacobian(LocalDerivatives, NodeCoords);
    const double D = Determinant(J);
    // The inverse is the transposed cofactor matrix over D, hence the swapped Column and Row in
    // the call.
    TMatrix3 Inverse; // row: X, Y, Z; column: local direction
    for (int Row = 0; Row < 3; ++Row)
        for (int Column = 0; Column < 3; ++Column)
            Inverse[Row][Column] = Cofactor(J, Column, Row) / D;

    TShapeDerivativeArray Result{};
    for (std::size_t Node = 0; Node < NodeCoords.size(); ++Node)
        for (int Axis = 0; Axis < 3; ++Axis)
            Result[Node][Axis] = Inverse[Axis][0] * LocalDerivatives[Node][0] +
                                 Inverse[Axis][1] * LocalDerivatives[Node][1] +
                                 Inverse[Axis][2] * LocalDerivatives[Node][2];
    return Result;
}

// Signed: swapping two corners of a tetrahedron flips the sign. It is the ratio of real to local
// volume, so an element that is its local shape at twice the size gives 2 x 2 x 2 = 8.
double CalcJacobianDeterminant3D(const TShapeDerivativeArray& LocalDerivatives,
                                 std::span<const TSvkPoint> NodeCoords)
{
    return Determinant(Jacobian(LocalDerivatives, NodeCoords));
}

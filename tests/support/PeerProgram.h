#pragma once

#include <QDir>
#include <QDomDocument>
#include <QFile>
#include <QFileInfo>

#include <array>
#include <map>

// Another program that works with the same projects, and knows nothing of this one: it reads each of the
// user's lists whole when it opens a project, and writes it anew when it closes it, without what it doesn't
// know. It shares no code with this one, whose mistakes it would repeat.

// Where it keeps a list: ".SVS", ".ANT". It works with files that are called "data", so it first makes sure
// that there is one. But it uses the one that is called like the project file, which the input program may
// have put into the data folder.
inline QString PeerFile(const QString& Project, const QString& Extension)
{
    const QFileInfo Info(Project);
    const QDir Data(
        Info.dir().entryInfoList({Info.completeBaseName() + ".*DAT"}, QDir::Dirs).value(0).filePath());
    const QString Copy = Data.filePath("data" + Extension);
    if (QFile::exists(Data.filePath("data." + Info.suffix())))
        return Copy;
    const QString Own = Data.filePath(Info.completeBaseName() + Extension);
    if (!QFile::exists(Copy) && QFile::exists(Own))
        QFile::copy(Own, Copy);
    return Own;
}

// The first element of that name below, at any depth and in any case.
inline QDomElement FindElement(const QDomNode& Parent, const QString& Name)
{
    for (QDomElement Child = Parent.firstChildElement(); !Child.isNull();
         Child = Child.nextSiblingElement()) {
        if (Child.tagName().compare(Name, Qt::CaseInsensitive) == 0)
            return Child;
        if (const QDomElement Found = FindElement(Child, Name); !Found.isNull())
            return Found;
    }
    return {};
}

// The leaves of the model's tree, by name, and whether they are shown until a view says otherwise.
using TPeerLeaves = std::map<QString, bool>;

class TPeerXmlList
{
public:
    // Form: an item with all that the other program knows of one, and its defaults. What has a number with a
    // point there is a real number, "True" or "False" a Boolean.
    TPeerXmlList(const QString& FileName, const QString& Root, const QString& Form,
                 const TPeerLeaves& Leaves = {})
        : FFileName(FileName), FLeaves(Leaves)
    {
        FDocument.setContent('<' + Root + "/>");
        FForm.setContent(Form);
        QDomDocument Stored;
        if (QFile File(FileName); File.open(QIODevice::ReadOnly))
            Stored.setContent(&File);
        const QDomElement Items = Stored.documentElement();
        for (QDomElement Item = Items.firstChildElement(); !Item.isNull(); Item = Item.nextSiblingElement())
            Add(Item);
    }
    void Save() const
    {
        QFile File(FFileName);
        if (File.open(QIODevice::WriteOnly))
            File.write("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n" + FDocument.toByteArray(4));
    }
    void Add(const QDomElement& Item)
    {
        FDocument.documentElement().appendChild(Known(Item, FForm.documentElement()));
    }
    void Add(const QString& Item)
    {
        QDomDocument Document;
        Document.setContent(Item);
        Add(Document.documentElement());
    }
    void Delete(int Index) { FDocument.documentElement().removeChild(Items().at(Index)); }
    QDomNodeList Items() const { return FDocument.documentElement().childNodes(); }
    const TPeerLeaves& Leaves() const { return FLeaves; }

private:
    // What it understands of an element, as it writes it. Where the form has nothing more, it keeps what is
    // inside.
    QDomElement Known(const QDomElement& Stored, const QDomElement& Form)
    {
        QDomElement Result = FDocument.createElement(Form.tagName());
        const QDomNamedNodeMap Attributes = Form.attributes();
        for (int Index = 0; Index < Attributes.count(); ++Index) {
            const QDomAttr Each = Attributes.item(Index).toAttr();
            Result.setAttribute(Each.name(), Stored.attribute(Each.name(), Each.value()));
        }
        if (Form.tagName() == "VisibilityManager")
            AddLeaves(Stored, Result);
        else if (Form.firstChildElement().isNull())
            KeepContents(Stored, Form.text(), Result);
        // "Variables" has any number of "Variable".
        if (const QDomElement Part = Form.firstChildElement(); Part.tagName() + 's' == Form.tagName()) {
            for (QDomElement Each = Stored.firstChildElement(); !Each.isNull();
                 Each = Each.nextSiblingElement())
                Result.appendChild(Known(Each, Part));
            return Result;
        }
        for (QDomElement Part = Form.firstChildElement(); !Part.isNull(); Part = Part.nextSiblingElement())
            if (const QDomElement Found = FindElement(Stored, Part.tagName()); !Found.isNull())
                Result.appendChild(Known(Found, Part));
            else if (!Part.text().isEmpty())
                Result.appendChild(Known(Part, Part));
        return Result;
    }
    void KeepContents(const QDomElement& Stored, const QString& Default, QDomElement& Result)
    {
        for (QDomElement Part = Stored.firstChildElement(); !Part.isNull();
             Part = Part.nextSiblingElement()) {
            QDomElement Copy = FDocument.createElement(Part.tagName());
            KeepContents(Part, {}, Copy);
            Result.appendChild(Copy);
        }
        QString Text = Stored.firstChildElement().isNull() ? Stored.text() : QString();
        if (Default == "True" || Default == "False")
            Text = Text.compare("true", Qt::CaseInsensitive) == 0 || Text == "1" ? "True" : "False";
        else if (Default.contains('.'))
            Text = QString::number(Text.toDouble(), 'g', 15);
        if (!Text.isEmpty())
            Result.appendChild(FDocument.createTextNode(Text));
    }
    void AddLeaves(const QDomElement& Stored, QDomElement& Result)
    {
        TPeerLeaves Leaves = FLeaves;
        for (QDomElement Each = Stored.firstChildElement(); !Each.isNull(); Each = Each.nextSiblingElement())
            if (const auto Leaf = Leaves.find(Each.attribute("uid")); Leaf != Leaves.end())
                Leaf->second = Each.attribute("state").toInt() != 0;
        for (const auto& [Name, IsShown] : Leaves) {
            QDomElement Entity = FDocument.createElement("Entity");
            Entity.setAttribute("uid", Name);
            Entity.setAttribute("state", IsShown ? 2 : 0);
            Result.appendChild(Entity);
        }
    }

    const QString FFileName;
    const TPeerLeaves FLeaves;
    QDomDocument FDocument, FForm;
};

// The nodes or stress points that were chosen for the kernel's curves, by number.
class TPeerSelection
{
public:
    // Coords: of all nodes or stress points.
    TPeerSelection(const QString& FileName, std::vector<std::array<double, 3>> Coords)
        : FFileName(FileName), FCoords(std::move(Coords))
    {
        QFile File(FileName);
        if (!File.open(QIODevice::ReadOnly))
            return;
        for (int Line = 0; Line < 10; ++Line) {
            const QStringList Fields = QString::fromLatin1(File.readLine()).simplified().split(' ');
            if (Fields[0].isEmpty())
                break;
            const int Number = Fields[0].toInt(), Flag = Fields.size() == 5 ? Fields[4].toInt() : 0;
            const bool IsChosen = Flag != 0 || (IsOfNodes() && Number != 1);
            if (IsChosen && Number <= int(FCoords.size()) && !Numbers.contains(Number))
                Numbers.append(Number);
        }
    }
    void Save() const
    {
        QFile File(FFileName);
        if (Numbers.isEmpty()) {
            File.remove();
            QFile::remove(QFileInfo(FFileName).path() + "/data." + QFileInfo(FFileName).suffix());
            return;
        }
        if (!File.open(QIODevice::WriteOnly))
            return;
        for (const bool IsFirstBlock : {true, false})
            for (int Place = 0; Place < 10; ++Place) {
                const bool IsFilled = Place < Numbers.size();
                const int Number = IsFilled ? Numbers[Place] : 1;
                const auto [X, Y, Z] = IsFilled ? FCoords.at(Number - 1) : std::array<double, 3>{};
                QString Line = QString::asprintf("%8d %15.5f %15.5f %15.5f", Number, X, Y, Z);
                if (IsFilled && !IsOfNodes())
                    Line += QString::asprintf("%8d", 11 + Place);
                else if (IsFilled && IsFirstBlock)
                    Line += QString::asprintf(" %8d", Place + 1);
                File.write(Line.toLatin1() + "\r\n");
            }
    }

    QList<int> Numbers;

private:
    bool IsOfNodes() const { return FFileName.endsWith(".HIS"); }

    const QString FFileName;
    const std::vector<std::array<double, 3>> FCoords;
};

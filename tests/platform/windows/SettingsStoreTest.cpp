/*
 * Checks that the store and programs that use the registry directly understand each other in both
 * directions, and that simultaneous changes of one list are all kept. The tests work in the real
 * settings of the user, so each deletes its group at the end.
 */
#include "platform/SettingsStore.h"

#include <gtest/gtest.h>

#include <thread>

#include <windows.h>

// Older versions of the program, played by plain calls of Windows, share the settings.

namespace {

constexpr auto Key = L"Software\\Sorvik\\Types";

std::string Read(const wchar_t* Name, DWORD Type)
{
    std::string Bytes(64, 0);
    // Size goes in as the room in the buffer and comes back as the bytes found.
    DWORD FoundType = REG_NONE, Size = DWORD(Bytes.size());
    if (RegGetValueW(HKEY_CURRENT_USER, Key, Name, RRF_RT_ANY, &FoundType, Bytes.data(), &Size) !=
        ERROR_SUCCESS)
        return "missing";
    // A wrong type becomes readable text, so that a failed comparison names it.
    return FoundType == Type ? Bytes.substr(0, Size) : "of type " + std::to_string(FoundType);
}

// An array keeps its final zero: L"ja" is three wide characters, 6 bytes, just as REG_SZ stores
// it.
template <typename TValue> std::string BytesOf(const TValue& Value)
{
    return {reinterpret_cast<const char*>(&Value), sizeof Value};
}

// A value of another type would make them ignore the rest of the group.
TEST(SettingsStore, WritesTheTypesThatOlderVersionsExpect)
{
    TSettingsStore& Store = TSettingsStore::User();
    Store.WriteInteger("Types", "Integer", -7);
    Store.WriteBool("Types", "Boolean", true);
    Store.WriteFloat("Types", "Double", 0.1);
    Store.WriteString("Types", "C:/Program Files/Sorvik/", "ja");
    EXPECT_EQ(Read(L"Integer", REG_DWORD), BytesOf(std::int32_t(-7)));
    EXPECT_EQ(Read(L"Boolean", REG_DWORD), BytesOf(std::int32_t(1)));
    EXPECT_EQ(Read(L"Double", REG_BINARY), BytesOf(0.1));
    // The slashes of the name have become backslashes.
    EXPECT_EQ(Read(L"C:\\Program Files\\Sorvik\\", REG_SZ), BytesOf(L"ja"));
    Store.DeleteGroup("Types");
    EXPECT_EQ(Read(L"Integer", REG_DWORD), "missing");
}

TEST(SettingsStore, ReadsWhatOlderVersionsHaveWrittenMeanwhile)
{
    // Value is taken by reference so that sizeof sees the whole array of a text and not a pointer.
    const auto Write = [](const wchar_t* Name, DWORD Type, const auto& Value) {
        RegSetKeyValueW(HKEY_CURRENT_USER, Key, Name, Type, &Value, sizeof Value);
    };
    TSettingsStore& Store = TSettingsStore::User();
    Write(L"Integer", REG_DWORD, std::int32_t(-7));
    Write(L"Double", REG_BINARY, 0.1);
    Write(L"Text", REG_SZ, L"D:\\プロジェクト");
    Write(L"Unknown", REG_BINARY, std::int16_t(3));
    EXPECT_EQ(Store.ReadInteger("Types", "Integer"), -7);
    EXPECT_EQ(Store.ReadFloat("Types", "Double"), 0.1);
    EXPECT_EQ(Store.ReadString("Types", "Text"), QString::fromUtf8("D:\\プロジェクト"));
    // Two bytes of binary data are no integer, so the default counts, as it does for the text
    // below.
    EXPECT_EQ(Store.ReadInteger("Types", "Unknown", 5), 5);
    EXPECT_EQ(Store.ReadInteger("Types", "Text", 5), 5);
    Store.DeleteGroup("Types");
}

TEST(SettingsStore, ProgramsThatChangeAListAtTheSameTimeLoseNothing)
{
    constexpr int Count = 500;
    const auto Add = [](const char* Entry) {
        // Each thread has a store of its own, like two separate programs.
        TSettingsStore Store(TSettingsStore::PlaceOfUser());
        // Reading and writing must be one step. Otherwise both could read "ab" and write "aba" and
        // "abb", and one letter would be lost.
        for (int Index = 0; Index < Count; ++Index)
            Store.Update(
                [&] { Store.WriteString("List", "Names", Store.ReadString("List", "Names") + Entry); });
    };
    std::thread Other(Add, "b");
    Add("a");
    Other.join();
    // One letter for each of the 500 rounds of both threads, thus 1000.
    EXPECT_EQ(TSettingsStore::User().ReadString("List", "Names").size(), 2 * Count);
    TSettingsStore::User().DeleteGroup("List");
}

} // namespace

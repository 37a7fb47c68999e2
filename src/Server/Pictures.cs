using System.Buffers.Binary;
using System.Text;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Nuvra.Server;

/// <summary>Players' photos and profile pictures: a row in the database and files beside it.</summary>
internal sealed class Pictures
{
    private const byte Upload = 0;
    private const byte Replace = 1;
    private const int Photo = 0;
    private const int Profile = 1;
    private const int MostPhotos = 500;
    private const int LongestScript = 2000;

    private readonly WorldServer m_server;

    public Pictures(WorldServer server)
    {
        m_server = server;
        Folder = Path.Combine(server.Settings.DataFolder, "photos");
        Directory.CreateDirectory(Folder);
    }

    public string Folder { get; }

    public JsonObject? Find(string guid) => m_server.Database.ReadOne("SELECT guid, avatar, type, script, time FROM photos WHERE guid = ?1", Read, guid);

    public JsonObject? FindProfile(string avatar) =>
        m_server.Database.ReadOne("SELECT guid, avatar, type, script, time FROM photos WHERE avatar = ?1 AND type = ?2", Read, avatar, Profile);

    public List<JsonObject> FindAlbum(string avatar) =>
        m_server.Database.Read("SELECT guid, avatar, type, script, time FROM photos WHERE avatar = ?1 AND type = ?2 ORDER BY time", Read, avatar, Photo);

    public int Delete(string avatar, string guid)
    {
        var deleted = m_server.Database.Change("DELETE FROM photos WHERE guid = ?1 AND avatar = ?2", guid, avatar);
        if (deleted > 0)
        {
            Remove(guid);
            Remove($"{guid}_thumb");
        }
        return deleted;
    }

    public void Remove(string name) => File.Delete(Path.Combine(Folder, name));

    /// <summary>Takes a frame with a new picture, or with another image for a profile picture; false if it is unsound.</summary>
    public bool Receive(Connection connection, byte[] frame)
    {
        var rest = frame.AsSpan(2);
        return frame[0] switch
        {
            Upload => rest.Length > 0 && TakeNew(connection.Avatar, rest[0] == Photo ? Photo : Profile, rest[1..]),
            Replace => TakeReplacement(connection.Avatar, rest),
            _ => false,
        };
    }

    private bool TakeNew(string avatar, int type, ReadOnlySpan<byte> rest)
    {
        if (!TakeBlock(ref rest, out var image) || !IsPicture(image))
            return false;
        ReadOnlySpan<byte> script = default, thumbnail = default;
        if (type == Photo && (!TakeBlock(ref rest, out script) || script.Length > LongestScript || !TakeBlock(ref rest, out thumbnail) || !IsPicture(thumbnail) || FindAlbum(avatar).Count >= MostPhotos))
            return false;
        var guid = type == Profile ? FindProfile(avatar)?["_id"].AsText() : null;
        if (guid != null)
        {
            Write(guid, image);
            return true;
        }
        guid = Guid.NewGuid().ToString("N");
        Write(guid, image);
        if (type == Photo)
            Write($"{guid}_thumb", thumbnail);
        m_server.Database.Change(
            "INSERT INTO photos (guid, avatar, type, script, time) VALUES (?1, ?2, ?3, ?4, ?5)", guid, avatar, type, Encoding.UTF8.GetString(script), m_server.NowMilliseconds);
        return true;
    }

    private bool TakeReplacement(string avatar, ReadOnlySpan<byte> rest)
    {
        if (!TakeBlock(ref rest, out var guid) || !TakeBlock(ref rest, out var image) || !IsPicture(image))
            return false;
        // The name goes into a path only after it was found to be this player's.
        var known = FindProfile(avatar)?["_id"].AsText();
        if (known == null || known != Encoding.UTF8.GetString(guid))
            return false;
        Write(known, image);
        return true;
    }

    /// <summary>Keeps a picture under a name of the server's own making.</summary>
    public void Write(string name, ReadOnlySpan<byte> bytes)
    {
        var file = Path.Combine(Folder, name);
        File.WriteAllBytes($"{file}.new", bytes);
        File.Move($"{file}.new", file, overwrite: true);
    }

    /// <summary>JPEG or PNG, by their first bytes.</summary>
    public static bool IsPicture(ReadOnlySpan<byte> bytes) => bytes.StartsWith<byte>([0xFF, 0xD8]) || bytes.StartsWith<byte>([0x89, 0x50, 0x4E, 0x47]);

    private static bool TakeBlock(scoped ref ReadOnlySpan<byte> rest, out ReadOnlySpan<byte> block)
    {
        block = default;
        if (rest.Length < sizeof(int))
            return false;
        var length = BinaryPrimitives.ReadInt32LittleEndian(rest);
        if (length < 0 || length > rest.Length - sizeof(int))
            return false;
        block = rest.Slice(sizeof(int), length);
        rest = rest[(sizeof(int) + length)..];
        return true;
    }

    private JsonObject Read(SqliteDataReader row) => new()
    {
        ["_id"] = row.GetString(0), ["avatar"] = row.GetString(1), ["type"] = row.GetInt32(2) == Profile ? "Profile" : "Photo",
        ["url"] = $"http://{m_server.Settings.Address}/photos/{row.GetString(0)}", ["script"] = row.GetString(3), ["dateTime"] = row.GetInt64(4),
    };
}

using System.Buffers.Binary;
using System.Text;
using System.Text.Json.Nodes;
using System.Xml;
using System.Xml.Linq;
using Microsoft.Data.Sqlite;

namespace Nuvra.Server;

/// <summary>A picture to be written, and what is to be done when it is there; nothing if it only takes another's place.</summary>
internal sealed record Upload(string Guid, ReadOnlyMemory<byte> Image, ReadOnlyMemory<byte> Thumbnail, Action? Keep);

/// <summary>Players' photos and profile pictures: a row in the database and files beside it.</summary>
internal sealed class Pictures
{
    private const byte New = 0;
    private const byte Replacement = 1;
    private const int Photo = 0;
    public const int Profile = 1;
    private const int MostPhotos = 500;
    private const int LongestScript = 300;
    private const int LargestPicture = 1 << 20;

    private const string Unfinished = ".new";

    private const int NoRoom = 507;

    private readonly WorldServer m_server;
    private readonly ThrottledWarning m_full;

    public Pictures(WorldServer server)
    {
        m_server = server;
        m_full = new ThrottledWarning(server.Settings.Log);
        Folder = Path.Combine(server.Settings.DataFolder, "photos");
        Directory.CreateDirectory(Folder);
        // Whatever the last run did not finish.
        foreach (var file in Directory.GetFiles(Folder, $"*{Unfinished}"))
            File.Delete(file);
    }

    public string Folder { get; }

    public JsonObject? Find(string guid) => m_server.Database.ReadOne("SELECT guid, avatar, type, script, time FROM photos WHERE guid = ?1", Read, guid);

    public JsonObject? FindProfile(string avatar) =>
        m_server.Database.ReadOne("SELECT guid, avatar, type, script, time FROM photos WHERE avatar = ?1 AND type = ?2", Read, avatar, Profile);

    public List<JsonObject> FindAlbum(string avatar) =>
        m_server.Database.Read("SELECT guid, avatar, type, script, time FROM photos WHERE avatar = ?1 AND type = ?2 ORDER BY time", Read, avatar, Photo);

    public bool IsOwn(string avatar, string guid) => m_server.Database.Count("SELECT COUNT(*) FROM photos WHERE guid = ?1 AND avatar = ?2", guid, avatar) > 0;

    /// <summary>To be called when the files are gone: a row without its picture would be a hole in an album.</summary>
    public void Forget(string guid) => m_server.Database.Change("DELETE FROM photos WHERE guid = ?1", guid);

    /// <summary>Deletes a picture's files, beside the world: it waits for other programs that hold them.</summary>
    public void Remove(string guid)
    {
        Retry(() => File.Delete(Path.Combine(Folder, guid)));
        Retry(() => File.Delete(Path.Combine(Folder, $"{guid}_thumb")));
    }

    /// <summary>Tries again for a second: a virus scanner or a backup soon lets go of a file.</summary>
    private static void Retry(Action change)
    {
        for (var left = 20;; left--)
            try
            {
                change();
                return;
            }
            catch (Exception fault) when (fault is IOException or UnauthorizedAccessException && left > 0)
            {
                Thread.Sleep(50);
            }
    }

    /// <summary>Reads a frame with a new picture, or with another image for a profile picture; gives none if it is unsound.</summary>
    public Upload? Read(string avatar, byte[] frame)
    {
        ReadOnlyMemory<byte> rest = frame.AsMemory(2);
        return frame[0] switch
        {
            New when rest.Length > 0 => ReadNew(avatar, rest.Span[0] == Photo ? Photo : Profile, rest[1..]),
            Replacement => ReadReplacement(avatar, rest),
            _ => null,
        };
    }

    private Upload? ReadNew(string avatar, int type, ReadOnlyMemory<byte> rest)
    {
        if (!TakeBlock(ref rest, out var image) || !IsPicture(image.Span))
            return null;
        ReadOnlyMemory<byte> script = default, thumbnail = default;
        if (type == Photo && (!TakeBlock(ref rest, out script) || script.Length > LongestScript || !IsPlace(Encoding.UTF8.GetString(script.Span)) || !TakeBlock(ref rest, out thumbnail) || !IsPicture(thumbnail.Span) || FindAlbum(avatar).Count >= MostPhotos))
            return null;
        if (type == Profile && FindProfile(avatar)?["_id"].AsText() is { } known)
            return new Upload(known, image, default, null);
        var guid = Guid.NewGuid().ToString("N");
        return new Upload(guid, image, thumbnail, () => m_server.Database.Change(
            "INSERT INTO photos (guid, avatar, type, script, time) VALUES (?1, ?2, ?3, ?4, ?5)", guid, avatar, type, Encoding.UTF8.GetString(script.Span), m_server.NowMilliseconds));
    }

    /// <summary>
    /// What clients write of the place where a photo was taken: XML with other brackets. Everybody reads it in the album, so it
    /// names nothing but places that there are.
    /// </summary>
    private bool IsPlace(string script)
    {
        try
        {
            return XElement.Parse($"<script>{script.Replace('[', '<').Replace(']', '>')}</script>").Elements().All(part => part.Value.Length == 0 || part.Name.LocalName switch
            {
                "location" => m_server.World.HasZoneCalled(part.Value) || m_server.Packages.HasPlace(part.Value),
                "zoneGroup" => m_server.World.HasZoneGroup(part.Value),
                _ => false,
            });
        }
        catch (XmlException)
        {
            return false;
        }
    }

    private Upload? ReadReplacement(string avatar, ReadOnlyMemory<byte> rest)
    {
        if (!TakeBlock(ref rest, out var guid) || !TakeBlock(ref rest, out var image) || !IsPicture(image.Span))
            return null;
        // The name goes into a path only after it was found to be this player's.
        var known = FindProfile(avatar)?["_id"].AsText();
        return known == null || known != Encoding.UTF8.GetString(guid.Span) ? null : new Upload(known, image, default, null);
    }

    /// <summary>Writes a picture's files under a name of the server's own making, beside the world like <see cref="Remove"/>.</summary>
    public void Write(Upload upload)
    {
        // A folder in a Windows network does not tell how much room it has.
        if (!Folder.StartsWith(@"\\", StringComparison.Ordinal) && new DriveInfo(Path.GetFullPath(Folder)).AvailableFreeSpace < m_server.Settings.LeastFreeSpace)
        {
            m_full.Log($"WARNING [Pictures] The disk of {Folder} is nearly full: the world takes no pictures until there is room");
            throw new RefusedException(NoRoom, "There is no room for pictures");
        }
        try
        {
            if (!upload.Thumbnail.IsEmpty)
                Write($"{upload.Guid}_thumb", upload.Thumbnail);
            Write(upload.Guid, upload.Image);
        }
        catch
        {
            Discard(upload);
            throw;
        }
    }

    /// <summary>Does what is to be done now that the files are there. If that fails, they go again.</summary>
    public void Keep(Upload upload)
    {
        try
        {
            upload.Keep?.Invoke();
        }
        catch
        {
            m_server.Settings.RunAside(() =>
            {
                Discard(upload);
                return static () => { };
            });
            throw;
        }
    }

    /// <summary>Takes away what there is of a picture that could not be kept, or a full disk would stay full. An earlier profile picture stays.</summary>
    private void Discard(Upload upload)
    {
        try
        {
            File.Delete(Path.Combine(Folder, $"{upload.Guid}_thumb{Unfinished}"));
            File.Delete(Path.Combine(Folder, upload.Guid + Unfinished));
            if (upload.Keep != null)
                Remove(upload.Guid);
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
        {
            m_server.Settings.Log($"WARNING [Pictures] What is left of {upload.Guid} stays in {Folder}: {fault.Message}");
        }
    }

    private void Write(string name, ReadOnlyMemory<byte> bytes)
    {
        var file = Path.Combine(Folder, name);
        File.WriteAllBytes(file + Unfinished, bytes.Span);
        Retry(() => File.Move(file + Unfinished, file, overwrite: true));
    }

    /// <summary>JPEG or PNG, by their first bytes, and not too large.</summary>
    public static bool IsPicture(ReadOnlySpan<byte> bytes, int largest = LargestPicture) => bytes.Length <= largest && (bytes.StartsWith<byte>([0xFF, 0xD8]) || bytes.StartsWith<byte>([0x89, 0x50, 0x4E, 0x47]));

    private static bool TakeBlock(ref ReadOnlyMemory<byte> rest, out ReadOnlyMemory<byte> block)
    {
        block = default;
        if (rest.Length < sizeof(int))
            return false;
        var length = BinaryPrimitives.ReadInt32LittleEndian(rest.Span);
        if (length < 0 || length > rest.Length - sizeof(int))
            return false;
        block = rest.Slice(sizeof(int), length);
        rest = rest[(sizeof(int) + length)..];
        return true;
    }

    private static JsonObject Read(SqliteDataReader row) => new()
    {
        ["_id"] = row.GetString(0), ["avatar"] = row.GetString(1), ["type"] = row.GetInt32(2) == Profile ? "Profile" : "Photo",
        ["script"] = row.GetString(3), ["dateTime"] = row.GetInt64(4),
    };
}

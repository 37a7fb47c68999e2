using System.Text;

namespace Nuvra.Client.API;

/// <summary>Fetches photos by ordinary requests, and sends them as frames of bytes.</summary>
public static class PhotoAPI
{
    // First byte: upload or replace. The second is the key that the game client writes.
    private const byte UPLOAD = 0;
    private const byte REPLACE = 1;

    public static void GetProfilePicture(string guid, Action<bool, PhotoModel?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("photo/get_profile").AddData("guid", guid),
        "[PhotoAPI] Could not get profile picture ", "[PhotoAPI] Could not parse photo data ", Api.Json<PhotoModel>(), callback);

    public static void GetProfilePictures(string[] guids, Action<bool, PhotoModel[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("photo/get_profiles").AddData("guids", guids),
        "[PhotoAPI] Could not get profile picture ", "[PhotoAPI] Could not parse photo data ", Api.Json<PhotoModel[]>(), callback);

    public static void GetPhoto(string id, Action<bool, PhotoModel?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("photo/get").AddData("guid", id),
        "[PhotoAPI] Could not get photo ", "[PhotoAPI] Could not parse photo data ", Api.Json<PhotoModel>(), callback);

    public static void GetPhotosForUser(string userId, Action<bool, PhotoModel[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("photo/get_user_photos").AddData("guid", userId),
        "[PhotoAPI] Could not get user photos ", "[PhotoAPI] Could not parse photos data ", Api.Json<PhotoModel[]>(), callback);

    public static void Delete(string id, Action<bool>? callback) => Api.Send(
        GameClient.instance, new EventRequest("photo/delete").AddData("guid", id), "[PhotoAPI] Could not delete photo ", callback);

    /// <summary>Sends a new picture. Script and thumbnail go with photos only, not with profile pictures.</summary>
    public static void UploadPhotoBinary(byte[]? imageData, byte[]? thumbnail, PhotoModel.PictureType type, string? script, Action<bool>? callback)
    {
        var isPhoto = type == PhotoModel.PictureType.Photo;
        if (imageData == null || isPhoto && (thumbnail == null || script == null))
        {
            callback?.Invoke(false);
            return;
        }
        var frame = new MemoryStream();
        frame.Write([UPLOAD, 0, isPhoto ? (byte)0 : (byte)1]);
        WriteBlock(frame, imageData);
        if (isPhoto)
        {
            WriteBlock(frame, Encoding.UTF8.GetBytes(script!));
            WriteBlock(frame, thumbnail!);
        }
        GameClient.instance.SendBinary(frame.ToArray(), callback);
    }

    /// <summary>Puts another image in the place of a profile picture.</summary>
    public static void UpdateProfilePhotoBinary(string? guid, byte[]? imageData, Action<bool>? callback)
    {
        if (guid == null || imageData == null)
        {
            callback?.Invoke(false);
            return;
        }
        var frame = new MemoryStream();
        frame.Write([REPLACE, 0]);
        WriteBlock(frame, Encoding.UTF8.GetBytes(guid));
        WriteBlock(frame, imageData);
        GameClient.instance.SendBinary(frame.ToArray(), callback);
    }

    public static string ToBase64(byte[] bytes) => Convert.ToBase64String(bytes);

    private static void WriteBlock(MemoryStream frame, byte[] block)
    {
        Span<byte> length = stackalloc byte[sizeof(int)];
        System.Buffers.Binary.BinaryPrimitives.WriteInt32LittleEndian(length, block.Length);
        frame.Write(length);
        frame.Write(block);
    }
}

using Newtonsoft.Json;

namespace Nuvra.Client.API;

public static class AvatarAPI
{
    public delegate void AppearanceChangeResult(bool success, ErrorResponse? error);

    /// <summary>The server tells no more of them at once.</summary>
    private const int MOST_NAMES = 500;

    private static readonly JsonConverter[] converters = [new AchievementStateConverter()];

    /// <summary>The server answered a change of looks, whoever asked for it.</summary>
    public static event AppearanceChangeResult? OnAppearanceChange;

    public static void GetAvatar(string guid, Action<bool, AvatarModel?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("avatar/get").AddData("guid", guid),
        "[AvatarAPI] Could not get avatar data ", "[AvatarAPI] Could not parse avatar data ",
        Api.Json<AvatarModel>(converters), callback);

    public static void GetAvatarPassport(string guid, Action<bool, AvatarPartialPassport?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("avatar/get_passport").AddData("guid", guid),
        "[AvatarAPI] Could not get avatar passport data ", "[AvatarAPI] Could not parse avatar passport data ",
        Api.Json<AvatarPartialPassport>(converters), callback);

    public static void GetAvatarNames(string[] guids, Action<bool, AvatarPartialName[]?>? callback)
    {
        if (guids.Length <= MOST_NAMES)
            GetParts("avatar/get_names", guids, callback);
        else
            GetAvatarNames(guids[..MOST_NAMES], (success, first) =>
            {
                if (success)
                    GetAvatarNames(guids[MOST_NAMES..], (success, others) => callback?.Invoke(success, success ? [.. first!, .. others!] : null));
                else
                    callback?.Invoke(false, null);
            });
    }

    public static void GetAvatarVisuals(string[] guids, Action<bool, AvatarPartialVisual[]?>? callback) => GetParts("avatar/get_visuals", guids, callback);

    private static void GetParts<T>(string eventName, string[] guids, Action<bool, T[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest(eventName).AddData("guids", guids),
        "[AvatarAPI] Could not get partial avatar data ", "[AvatarAPI] Could not parse avatar partial data ",
        Api.Json<T[]>(), callback);

    public static void UpdateAvatar(AvatarModel avatar, Action<bool>? callback) => Api.Send(
        GameClient.instance, new EventRequest("avatar/update").AddData("avatar", avatar), "[AvatarAPI] Could not update avatar ", callback);

    /// <param name="avatar">The changed sections by name, each as JSON text.</param>
    /// <param name="callback">Whether the server has them.</param>
    /// <param name="refused">Called instead when the server read them and does not want them: it never will.</param>
    public static void UpdateAvatarDelta(IReadOnlyDictionary<string, string> avatar, Action<bool>? callback, Action? refused = null) =>
        GameClient.instance.SendRequest(new EventRequest("avatar/update_delta").AddData("avatar", avatar), (_, _, error) =>
        {
            if (error != null)
                Api.LogFailure("[AvatarAPI] Could not update avatar ", error);
            if (refused != null && error?.data.code is >= 400 and < 500)
                refused();
            else
                callback?.Invoke(error == null);
        });

    public static void UpdateApperance(AvatarModel.Gender gender, int skinTone) => GameClient.instance.SendRequest(
        new EventRequest("avatar/update_appearance").AddData("gender", gender.ToString().ToLowerInvariant()).AddData("skinTone", skinTone),
        static (_, _, error) => OnAppearanceChange?.Invoke(error == null, error));
}

namespace Nuvra.Client.Avatar;

/// <summary>NOT BUILT YET: the stickers. None is shown.</summary>
public static class EmoticonManager
{
    public static void ShowEmoticon(SceneObject avatar, string name) { }

    public static EmoticonModel GetEmoticon(string name) => new() { name = name };
}

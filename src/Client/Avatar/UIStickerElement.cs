namespace Nuvra.Client.Avatar;

/// <summary>A sticker among buttons and prizes; one that moves does so here, too.</summary>
public class UIStickerElement : Component
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        LoadingAnimatedAtlas = 2,
        Ready = 3,
    }

    private SpriteWidget? m_emoticon;
    private SceneObject? m_shadow;
    private AssetRequest? m_atlasRequest;

    public State state { get; private set; }

    /// <summary>An unknown sticker leaves the element as it is.</summary>
    public void Init(string name)
    {
        state = State.Init;
        if (EmoticonManager.instance?.GetEmoticon(name) is not { } model)
        {
            App.Log.Warning($"[UIStickerElement] Emoticon data not defined: {name}");
            return;
        }
        Binding.BindComponent(this, ref m_emoticon, "Emoticon");
        Binding.BindGameObject(this, ref m_shadow, "EmoticonShadow");
        m_shadow!.Active = false;
        m_emoticon!.Atlas = EmoticonManager.instance.pictures;
        m_emoticon.Name = name;
        state = model.animated ? State.LoadingAnimatedAtlas : State.Ready;
        if (model.animated)
            m_atlasRequest = PackageManager.instance!.GetAsset(EmoticonManager.AssetId(model.spriteName));
    }

    public void ShowShadow() => m_shadow!.Active = true;

    protected override void OnFrameStep()
    {
        if (state != State.LoadingAnimatedAtlas || !m_atlasRequest!.isComplete)
            return;
        if (m_atlasRequest.result is Atlas atlas)
            m_emoticon!.Object.GetOrAdd<SpriteAnimation>().Play(atlas);
        else
            App.Log.Warning($"[UIStickerElement] Failed loading atlas: {m_atlasRequest.package}:{m_atlasRequest.asset}");
        state = State.Ready;
    }
}

using System.Globalization;
using System.Numerics;
using BuffType = Nuvra.Client.Economy.BuffsManager.BuffData.BuffType;

namespace Nuvra.Client.Economy;

/// <summary>Shows the active boosts, each with the time that it has left.</summary>
public class BuffsWidget : Component
{
    private readonly Dictionary<BuffType, BuffProgressItem?> m_activeItems = [];
    [Bind] private BuffProgressItem m_buffPrefab = null!;
    [Bind("BuffGrid")] private Grid m_itemGrid = null!;

    public void Init()
    {
        m_itemGrid.Object.DestroyChildren();
        m_activeItems.Clear();
    }

    protected override void OnFrameStep()
    {
        if (BuffsManager.instance?.activeBuffsByType is not { } active)
            return;
        foreach (var (type, buff) in active)
        {
            var item = m_activeItems.GetValueOrDefault(type);
            if (buff?.guid == item?.guid)
                continue;
            if (buff == null)
            {
                item!.Object.Destroy();
                m_activeItems[type] = null;
                m_itemGrid.ArrangeLater();
            }
            else if (item != null)
                item.Init(buff);
            else
            {
                m_activeItems[type] = MakeItem(buff);
                m_itemGrid.Arrange();
            }
        }
    }

    private BuffProgressItem MakeItem(BuffsManager.BuffData buff)
    {
        var copy = m_buffPrefab.Object.Copy(m_itemGrid.Object);
        copy.Name = $"{buff.guid}({buff.name})";
        copy.LocalPosition = Vector3.Zero;
        copy.LocalScale = Vector3.One;
        copy.Active = true;
        var item = copy.Require<BuffProgressItem>();
        item.Init(buff);
        return item;
    }
}

/// <summary>One active boost.</summary>
public class BuffProgressItem : Component
{
    private const int NOTHING_SHOWN = -1;

    [Bind(".")] private ProgressBar m_progressBar = null!;
    [Bind("BuffForeground")] private SpriteWidget m_foregroundSprite = null!;
    [Bind("BuffBackground")] private SpriteWidget m_backgroundSprite = null!;
    [Bind("BuffTexture")] private PictureWidget m_buffIcon = null!;
    [Bind("BuffTimeLabel")] private Label m_timeLabel = null!;
    private AssetRequest? m_iconRequest;
    private BuffsManager.BuffData? m_buffData;
    private int m_shownSeconds;

    public string? guid => m_buffData?.guid;

    public void Init(BuffsManager.BuffData buffData)
    {
        m_buffData = buffData;
        m_timeLabel.Text = "";
        m_shownSeconds = NOTHING_SHOWN;
        (m_foregroundSprite.Color, m_foregroundSprite.LowerColor) = (buffData.foregroundColor1, buffData.foregroundColor2);
        (m_backgroundSprite.Color, m_backgroundSprite.LowerColor) = (buffData.backgroundColor1, buffData.backgroundColor2);
        m_buffIcon.Texture = null;
        m_iconRequest = PackageManager.instance!.GetAsset($"{BuffsManager.package}:{buffData.textureName}");
    }

    protected override void OnFrameStep()
    {
        if (m_iconRequest is { isComplete: true })
            TakeIcon(m_iconRequest);
        if (m_buffData == null)
            return;
        var left = Math.Max(0, BuffsManager.instance?.GetBuffTimeLeft(m_buffData).TotalSeconds ?? 0);
        m_progressBar.Value = (float)left / m_buffData.duration;
        var seconds = (int)Math.Round(left);
        if (seconds == m_shownSeconds)
            return;
        m_shownSeconds = seconds;
        m_timeLabel.Text = Write(left);
    }

    /// <summary>Hours, minutes and seconds; in the last minute only those.</summary>
    public static string Write(double seconds)
    {
        var left = TimeSpan.FromSeconds(seconds);
        return left.TotalMinutes >= 1
            ? string.Create(CultureInfo.InvariantCulture, $"{(int)left.TotalHours}:{left.Minutes:00}:{left.Seconds:00}")
            : seconds.ToString("00", CultureInfo.InvariantCulture);
    }

    private void TakeIcon(AssetRequest request)
    {
        if (request.result is Texture icon)
            m_buffIcon.Texture = icon;
        else
            App.Log.Warning($"[BuffProgressIem] Could not load icon: {request.errorMessage}");
        m_iconRequest = null;
    }
}

using System.Numerics;

namespace Nuvra.Activities.GachaPop;

/// <summary>
/// What pops or falls goes to the places below, one after the other: guests onto a dance floor, baubles onto a tree. When all
/// are taken, the first ones make room.
/// </summary>
public class GachaPopCrowd : Component
{
    [Bind("/")] private GachaPopActivity m_activity = null!;
    private Vector3[] m_places = [];
    private int m_next;
    private int m_passed;

    /// <summary>One of so many goes there.</summary>
    [Field] public int OneOf { get; set; } = 1;

    protected override void OnCreated() => m_places = [.. Object.Children.Select(static dancer => dancer.LocalPosition)];

    protected override void OnEnabled()
    {
        m_activity.Begun += Clear;
        m_activity.Freed += Invite;
    }

    protected override void OnDisabled()
    {
        m_activity.Begun -= Clear;
        m_activity.Freed -= Invite;
    }

    private void Clear()
    {
        m_next = m_passed = 0;
        foreach (var dancer in Object.Children)
            dancer.Active = false;
    }

    private void Invite(GachaPopOrb orb)
    {
        var dancer = Object.Children[m_next];
        var way = dancer.Require<TweenPosition>();
        // Of a whole shower, only as many come as there is room for.
        if (way.Enabled || orb.Object.Name == GachaPopBoard.BOMB_NAME || ++m_passed % OneOf != 0)
            return;
        dancer.Active = true;
        dancer.Child("Look")!.Require<SpriteWidget>().Name = orb.Object.Name;
        way.From = Object.FromWorld(orb.Object.Position);
        way.To = m_places[m_next];
        way.Replay();
        m_next = (m_next + 1) % m_places.Length;
    }
}

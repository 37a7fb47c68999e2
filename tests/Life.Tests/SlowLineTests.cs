using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>Each message is on its way for a while, and nobody waits for it.</summary>
[Collection("One game at a time")]
public sealed class SlowLineTests : IDisposable
{
    private readonly TestGame m_game = new();

    public SlowLineTests()
    {
        m_game.RunUntil(() => m_game.Screen == "HUD", 30);
        m_game.Run(0.5f);
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Escape_stays_where_a_login_is_on_its_way()
    {
        m_game.Click("HUD/NotChat/AvatarManagerButton");
        m_game.Run(0.5f);
        m_game.Click("ChanageAvatarButton");
        m_game.Run(0.5f);
        m_game.Click("OkCancelPopup/Panel/OkButton");
        m_game.RunUntil(() => m_game.Screen == "LoginExistingScreen", 20);
        m_game.Run(0.5f);
        m_game.Network.Delay = static () => 1;
        m_game.Click("ChooseAvatarPage/Start");
        m_game.Step(new FrameInput().Press(Key.Escape).Release(Key.Escape));
        Assert.Equal("LoginExistingScreen", m_game.Screen);
    }
}

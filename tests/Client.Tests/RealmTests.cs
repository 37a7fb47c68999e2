/*
 * Tests the repeated request for the realm list over a simulated gateway. A test calls GetRealms,
 * answers the latest request well or badly, lets time run and counts what was sent. The update
 * event is static, so each test object subscribes on construction and must unsubscribe in Dispose,
 * or it would go on hearing lists meant for later tests.
 */
using Nuvra.Client.World;

namespace Nuvra.Client.Tests;

/// <summary>The list of realms is asked for until it comes, and no longer.</summary>
public sealed class RealmTests : IDisposable
{
    private readonly Wire m_wire = new();
    private readonly Wire.Socket m_gateway;
    private readonly RealmsManager m_manager;
    /// <summary>
    /// Runs inside the update event, which lets a test call the manager while it is still handing
    /// out a list.
    /// </summary>
    private Action? m_onList;
    private int m_lists;

    public RealmTests()
    {
        m_gateway = m_wire.ConnectGateway();
        m_manager = m_wire.Stage.Create("Realms").Add<RealmsManager>();
        m_manager.Init();
        RealmsManager.OnRealmListUpdated += OnList;
    }

    public void Dispose() => RealmsManager.OnRealmListUpdated -= OnList;

    [Fact]
    public void A_failed_request_is_repeated_every_second_until_a_list_comes()
    {
        m_manager.GetRealms();
        // Asking again while a request is open sends nothing.
        m_manager.GetRealms();
        Assert.Single(m_gateway.Sent);
        Answer(isGood: false);
        // After exactly one second the repeat is not yet out; half a second later it is.
        m_wire.Run(1);
        Assert.Single(m_gateway.Sent);
        m_wire.Run(0.5f);
        Assert.Equal(2, m_gateway.Sent.Count);
        Answer(isGood: true);
        m_wire.Run(5);
        Assert.Equal((2, 1), (m_gateway.Sent.Count, m_lists));
    }

    [Fact]
    public void Nobody_asks_on_once_the_list_is_not_wanted()
    {
        m_manager.GetRealms();
        // The request already sent cannot be recalled, but its failure no longer leads to another.
        m_manager.StopGetRealms();
        Answer(isGood: false);
        m_wire.Run(5);
        Assert.Single(m_gateway.Sent);
    }

    /// <summary>As when all realms are full and the player is asked to choose.</summary>
    [Fact]
    public void Who_asks_again_on_hearing_a_list_gets_an_answer_too()
    {
        m_onList = m_manager.GetRealms;
        m_manager.GetRealms();
        Answer(isGood: true);
        // The handler has sent the second request by now. It is removed before that one fails, so
        // the third request can only come from the repeat.
        m_onList = null;
        Answer(isGood: false);
        m_wire.Run(2);
        Assert.Equal(3, m_gateway.Sent.Count);
    }

    private void OnList(Data.RealmModel[] realms)
    {
        m_lists++;
        m_onList?.Invoke();
    }

    /// <summary>Answers the last request.</summary>
    private void Answer(bool isGood) => m_gateway.Receive(
        $$"""{"reqId":{{m_gateway.Sent.Count - 1}},"type":"{{(isGood ? "eventResponse" : "errorResponse")}}","data":[]}""");
}

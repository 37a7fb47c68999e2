namespace Nuvra.Engine;

/// <summary>
/// A component that puts things into their places at the end of a frame, also while it is switched off itself. Those
/// higher up in the hierarchy come first.
/// </summary>
internal interface ILaidOut
{
    void Arrange();
}

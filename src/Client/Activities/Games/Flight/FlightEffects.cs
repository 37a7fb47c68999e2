namespace Nuvra.Activities.Flight;

/// <summary>What shows for a moment where something happened. The originals are its children.</summary>
public abstract class FlightEffects : Moments
{
    /// <summary>The place of an original among the others; -1 if there is none of that name.</summary>
    public int Find(string name)
    {
        var children = Object.Children;
        for (var i = 0; i < children.Count; i++)
            if (children[i].Name == name)
                return i;
        return -1;
    }
}

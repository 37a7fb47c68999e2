namespace Nuvra.Server;

/// <summary>What a world server is made with.</summary>
public sealed class ServerSettings
{
    /// <summary>Folder of the database and of players' pictures.</summary>
    public required string DataFolder { get; init; }

    /// <summary>Folder with realms, zones, items and all else that a new world knows.</summary>
    public required string WorldFolder { get; init; }

    /// <summary>Folder with the packages that clients download.</summary>
    public required string PackageFolder { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Rounds of password hashing; tests use the least.</summary>
    public int PasswordRounds { get; init; } = 210_000;

    /// <summary>
    /// Runs slow work beside the world, and then what follows from it in the world's own turn. Tests do both at once.
    /// </summary>
    public Action<Func<Action>> RunAside { get; init; } = static work => work()();

    /// <summary>
    /// The same for work on passwords, which is slow on purpose: it has a queue of its own, or a hundred logins would take
    /// the whole machine. Of whoever wants much of it, each in turn gets one thing done when nothing else waits there.
    /// </summary>
    public Action<Func<Action>, object?> Hash { get; init; } = static (work, _) => work()();

    /// <summary>Below so many free bytes on its disk the world takes no pictures: the rest is for accounts and letters, or nobody could come in.</summary>
    public long LeastFreeSpace { get; init; } = 200 << 20;

    /// <summary>Takes the world's letters. Without one they become files.</summary>
    internal MailServer? Mail { get; init; }

    public Action<string> Log { get; init; } = static _ => { };

    public string EnvironmentName { get; init; } = "local";

    /// <summary>Clients of an older version are asked to update.</summary>
    public Version OldestClient { get; init; } = new(1, 3, 50);
}

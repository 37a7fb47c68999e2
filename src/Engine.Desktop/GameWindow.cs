using System.Diagnostics;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Nuvra.Engine.Desktop;

/// <summary>No window can be opened here.</summary>
public sealed class NoDisplayException(string message, Exception inner) : Exception(message, inner);

/// <summary>
/// The window of a stage: draws it, lets it be heard, and hands it the player's input. Without <see cref="Run"/> it
/// stays hidden and only makes pictures. The built-in package must be loaded.
/// </summary>
public sealed class GameWindow : IDisposable
{
    /// <summary>Seconds between two steps: the game is made for 60 a second, however fast the display is.</summary>
    private const double Frame = 1 / 60.0;

    /// <summary>Seconds by which a frame may come early.</summary>
    private const double Slack = 0.0005;

    /// <summary>While nobody sees the game it goes on in the longest steps that lose no time.</summary>
    private const double HiddenFrame = Clock.LongestFrame;

    /// <summary>While a loading screen covers the game, it steps on between two pictures. The pauses leave the core free.</summary>
    private const double CoveredFrame = 0.002;

    /// <summary>Seconds for such steps after each picture. The rest of a frame is for the next one.</summary>
    private const double CoveredTime = 0.012;

    private readonly Stage m_stage;
    private readonly Host m_host;
    private readonly Renderer m_renderer;

    /// <exception cref="NoDisplayException">There is no display or no graphics driver.</exception>
    public GameWindow(Stage stage, string title)
    {
        m_stage = stage;
        m_host = Open(title, Renderer.Samples) ?? Open(title, 0)!;
        m_renderer = new Renderer(stage, m_host.GraphicsDevice);
        stage.Offscreen = m_renderer;
    }

    /// <summary>Opens the window, hidden.</summary>
    /// <param name="title">What stands over it.</param>
    /// <param name="samples">For smooth edges. Where a display has none, there is no window with them.</param>
    private Host? Open(string title, int samples)
    {
        Host? host = null;
        try
        {
            host = new Host(this, title, m_stage.Size, samples);
            // Without a display the window library quietly draws in memory.
            if (!Display.IsUnwanted && Sdl.VideoDriver is "offscreen" or "dummy")
                throw new PlatformNotSupportedException("there is no display");
            // Makes the graphics device.
            host.RunOneFrame();
            return host;
        }
        catch (Exception fault) when (fault is not OutOfMemoryException)
        {
            host?.Dispose();
            return samples > 0 ? null : throw new NoDisplayException($"No window can be opened. Maybe the graphics card needs a newer driver. ({fault.Message})", fault);
        }
    }

    /// <summary>Shows the window and plays until the game or the player ends it.</summary>
    /// <param name="grows">On a large display the window is larger than the stage was made.</param>
    public void Run(bool grows = false)
    {
        m_host.FitToDisplay(grows);
        using var input = new DeviceInput();
        using var sound = new SoundOutput(m_stage);
        m_host.Begin(input, sound);
        m_host.Run();
    }

    internal void Draw() => m_renderer.Draw();

    /// <summary>A picture of what the window shows, in the stage's size.</summary>
    public Picture TakeScreenshot() => m_renderer.TakeScreenshot();

    public void Dispose()
    {
        m_stage.Offscreen = new NullOffscreenRenderer();
        m_host.Dispose();
    }

    private sealed class Host : Game
    {
        /// <summary>Pixels left free above and below, for a title whose height nobody knows before the window is shown.</summary>
        private const int TitleHeight = 32;

        private readonly GameWindow m_owner;
        private readonly GraphicsDeviceManager m_graphics;
        private readonly Stopwatch m_watch = new();
        private DeviceInput? m_input;
        private SoundOutput? m_sound;
        private double m_last;
        private double m_due;
        private double m_nextPicture;
        private bool m_paused;

        public Host(GameWindow owner, string title, System.Numerics.Vector2 size, int samples)
        {
            m_owner = owner;
            m_graphics = new GraphicsDeviceManager(this)
            {
                GraphicsProfile = GraphicsProfile.HiDef, PreferMultiSampling = samples > 0,
                PreferredBackBufferWidth = (int)size.X, PreferredBackBufferHeight = (int)size.Y,
                // Display and other windows keep their size when the game fills the display.
                HardwareModeSwitch = false,
            };
            m_graphics.PreparingDeviceSettings += (_, e) => e.GraphicsDeviceInformation.PresentationParameters.MultiSampleCount = samples;
            IsMouseVisible = true;
            // The window keeps its own time.
            IsFixedTimeStep = false;
            InactiveSleepTime = TimeSpan.Zero;
            Window.AllowUserResizing = true;
            Window.Title = title;
        }

        /// <summary>No window is larger than its display, and on one with very many pixels it is no stamp.</summary>
        public unsafe void FitToDisplay(bool grows)
        {
            var place = stackalloc int[4];
            if (Sdl.GetUsableBounds(Math.Max(0, Sdl.GetDisplayOf(Window.Handle)), place) != 0)
                return;
            var (room, size) = (new System.Numerics.Vector2(place[2], place[3] - 2 * TitleHeight), m_owner.m_stage.Size);
            var wanted = grows ? Math.Max(1, room.X * 2 / 3 / size.X) : 1;
            size *= Math.Min(wanted, Math.Min(room.X / size.X, room.Y / size.Y));
            if (size == m_owner.m_stage.Size)
                return;
            (m_graphics.PreferredBackBufferWidth, m_graphics.PreferredBackBufferHeight) = ((int)size.X, (int)size.Y);
            m_graphics.ApplyChanges();
            Window.Position = new Point(place[0] + (int)(room.X - size.X) / 2, place[1] + TitleHeight + (int)(room.Y - size.Y) / 2);
        }

        public void Begin(DeviceInput input, SoundOutput sound)
        {
            m_input = input;
            m_sound = sound;
            m_watch.Start();
        }

        protected override void Update(GameTime gameTime)
        {
            if (m_input == null)
                return;
            var stage = m_owner.m_stage;
            WaitForNextFrame();
            var now = m_watch.Elapsed.TotalSeconds;
            var seconds = (float)(now - m_last);
            m_last = now;
            if (m_paused != m_input.Minimized)
            {
                m_paused = m_input.Minimized;
                stage.Pause(m_paused);
            }
            if (m_graphics.IsFullScreen != m_input.Fills)
                Fill(m_input.Fills);
            var size = GraphicsDevice.PresentationParameters;
            if (!m_paused && size.BackBufferWidth > 0 && size.BackBufferHeight > 0)
                stage.Size = new System.Numerics.Vector2(size.BackBufferWidth, size.BackBufferHeight);
            stage.Step(m_input.Take(stage.Size.Y), seconds);
            m_sound!.Update();
            if (m_paused || stage.IsCovered && now < m_nextPicture)
                SuppressDraw();
            if (stage.Ended)
                Exit();
        }

        private void Fill(bool display)
        {
            // The way back leads to the window as it was.
            if (display)
                (m_graphics.PreferredBackBufferWidth, m_graphics.PreferredBackBufferHeight) = (Window.ClientBounds.Width, Window.ClientBounds.Height);
            m_graphics.IsFullScreen = display;
            m_graphics.ApplyChanges();
        }

        protected override void Draw(GameTime gameTime)
        {
            if (m_input != null)
                m_owner.Draw();
        }

        /// <summary>Comes back when the display has taken the picture.</summary>
        protected override void EndDraw()
        {
            base.EndDraw();
            m_nextPicture = m_watch.Elapsed.TotalSeconds + CoveredTime;
        }

        /// <summary>
        /// A display with 60 pictures a second sets the pace itself, also if its seconds are not quite ours. On a faster
        /// one the rest of the frame is waited for.
        /// </summary>
        private void WaitForNextFrame()
        {
            var frame = m_paused ? HiddenFrame : m_owner.m_stage.IsCovered ? CoveredFrame : Frame;
            var now = m_watch.Elapsed.TotalSeconds;
            if (m_due - now > Slack)
            {
                Thread.Sleep(TimeSpan.FromSeconds(m_due - now));
                m_due += frame;
            }
            else
                m_due = now + frame;
        }
    }
}

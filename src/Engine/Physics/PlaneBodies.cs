/*
 * Keeps a world of the Aether solver in step with the scene's bodies. Each Step loads what has
 * changed into the solver, drops bodies that no longer run, lets the solver move in several parts,
 * and then reads the free bodies back. A Solid remembers what was last exchanged for its body, so
 * that only differences are passed on. While the world steps it calls Note, which fills the
 * impacts; they last until the next Step clears them. Fixed and driven bodies lead the solver and
 * are not read back.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using nkast.Aether.Physics2D.Common;
using nkast.Aether.Physics2D.Dynamics;
using nkast.Aether.Physics2D.Dynamics.Contacts;
using Flat = nkast.Aether.Physics2D.Common.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Nuvra.Engine;

/// <summary>Moves all bodies that lie in a plane. Nothing else knows the library that does it.</summary>
internal sealed class PlaneBodies
{
    /// <summary>A change in size that nobody notices.</summary>
    private const float Unseen = 1e-4f;

    private readonly World m_world = new();
    /// <summary>
    /// Divided into positions, speeds and shapes the solver already holds, so another unit needs a
    /// new PlaneBodies.
    /// </summary>
    private readonly float m_unit;
    private readonly Dictionary<Body, Solid> m_solids = [];
    private readonly List<Body> m_leaving = [];
    private readonly List<Collider> m_colliders = [];
    private readonly List<Impact> m_impacts = [];

    /// <summary>What the library has of a body.</summary>
    private sealed class Solid(nkast.Aether.Physics2D.Dynamics.Body body)
    {
        public readonly nkast.Aether.Physics2D.Dynamics.Body Body = body;
        public readonly List<Collider> Colliders = [];
        public int Shapes = -1;
        public Vector3 Size;
        /// <summary>
        /// At -1, a body whose own count is 0 or more is placed when it is first loaded.
        /// </summary>
        public int Jumps = -1;
        /// <summary>
        /// Set to 0 by TakeShapes, so that new shapes are weighed in the same Load; Surface is
        /// reset there for the same reason.
        /// </summary>
        public float Mass;
        public (float Bounce, float Friction) Surface;
        /// <summary>
        /// As last exchanged with the solver: if the body's values differ, somebody has set them
        /// since.
        /// </summary>
        public Vector3 Velocity, Spin;
    }

    /// <param name="unit">How many units of the scene are one of the solver's.</param>
    public PlaneBodies(float unit)
    {
        m_unit = unit;
        m_world.ContactManager.BeginContact = Note;
    }

    /// <summary>What hit what in the last step, each of the two with itself first.</summary>
    public List<Impact> Impacts => m_impacts;

    /// <param name="bodies">All that run.</param>
    /// <param name="gravity">Units a second, each second.</param>
    /// <param name="shapes">Grows whenever a body may have gained or lost a collider.</param>
    /// <param name="framePart">How much of the last frame this step has come to.</param>
    /// <param name="parts">How often the solver steps within it.</param>
    public void Step(IReadOnlyList<Body> bodies, Vector3 gravity, int shapes, float framePart, int parts)
    {
        m_impacts.Clear();
        m_world.Gravity = ToFlat(gravity);
        for (var i = 0; i < bodies.Count; i++)
            if (bodies[i].Running)
                Load(bodies[i], gravity, shapes, framePart);
        // Goes through the solids, not the given list, so a stopped body is found even if that
        // list no longer has it.
        foreach (var (body, solid) in m_solids)
            if (!body.Running)
            {
                m_world.Remove(solid.Body);
                m_leaving.Add(body);
            }
        foreach (var body in m_leaving)
            m_solids.Remove(body);
        m_leaving.Clear();

        for (var part = 0; part < parts; part++)
        {
            // Adds the difference to plain gravity before each part: a scale of 0.25 pushes back
            // with 0.75 of the weight. Sleeping bodies are left out, because a force would wake
            // them.
            foreach (var (body, solid) in m_solids)
                // The library knows gravity or none.
                if (body.GravityScale is not (0 or 1) && solid.Body.Awake)
                    solid.Body.ApplyForce(ToFlat(gravity) * (solid.Body.Mass * (body.GravityScale - 1)));
            m_world.Step(Clock.PhysicsStep / parts);
        }
        foreach (var (body, solid) in m_solids)
            if (body.Kind == BodyKind.Free && solid.Body.Awake)
                Read(body, solid);
            else if (body.Kind == BodyKind.Free)
            {
                // The library keeps the last tiny speeds of what it has put to sleep.
                body.Velocity = solid.Velocity = body.Spin = solid.Spin = Vector3.Zero;
                body.Rest();
            }
    }

    private void Load(Body body, Vector3 gravity, int shapes, float framePart)
    {
        // A reference into the dictionary itself, so the assignment below stores the new Solid;
        // nothing may be added to the dictionary while it is in use.
        ref var solid = ref CollectionsMarshal.GetValueRefOrAddDefault(m_solids, body, out var known);
        if (!known)
            solid = new Solid(m_world.CreateBody());
        var solver = solid!.Body;
        solver.BodyType = body.Kind switch { BodyKind.Free => BodyType.Dynamic, BodyKind.Driven => BodyType.Kinematic, _ => BodyType.Static };
        var pose = body.Kind == BodyKind.Driven ? body.Way(framePart) : body.TakePose();
        // The turn about z alone: for a quarter turn Z and W are both about 0.707, which gives 2 *
        // 45 = 90 degrees, in radians.
        var angle = 2 * MathF.Atan2(pose.Turn.Z, pose.Turn.W);
        // Only a new count puts the body straight to its pose. Otherwise the solver keeps its own
        // place, and driven bodies get to theirs by speed.
        if (solid.Jumps != body.Jumps)
        {
            solid.Jumps = body.Jumps;
            solver.SetTransform(ToFlat(pose.Place), angle);
            solver.Awake = true;
        }
        // A body that turns has a size that differs in its last digits.
        var size = body.Object.Scale is var now && Vector3.DistanceSquared(now, solid.Size) > Unseen * Unseen ? now : solid.Size;
        // The size is compared with the one last taken, not with the last step's, so slow growth
        // adds up until it is noticed.
        if (solid.Shapes != shapes || solid.Size != size)
        {
            solid.Shapes = shapes;
            // Must come before surface and mass are compared, since new shapes have neither yet.
            TakeShapes(body, solid, pose.Place, angle, size);
        }
        if (solid.Surface != (body.Bounce, body.Friction))
        {
            solid.Surface = (body.Bounce, body.Friction);
            foreach (var fixture in solver.FixtureList)
                (fixture.Restitution, fixture.Friction) = solid.Surface;
        }
        if (body.Kind == BodyKind.Fixed)
            return;
        if (body.Kind == BodyKind.Driven)
        {
            // The speed that covers the remaining way in just one physics step: 0.5 units in 0.02
            // seconds are 25 a second.
            body.Velocity = (pose.Place - ToSpace(solver.Position)) / Clock.PhysicsStep;
            // The remainder takes the shorter way round: from 350 to 10 degrees is 20, not -340.
            body.Spin = new Vector3(0, 0, MathF.IEEERemainder(angle - solver.Rotation, MathF.Tau) / Clock.PhysicsStep / Poses.DegreesToRadians);
        }
        else
        {
            solver.LinearDamping = body.Drag;
            solver.AngularDamping = body.SpinDrag;
            solver.IgnoreGravity = body.GravityScale == 0 || gravity == Vector3.Zero;
            // The two are opposites, so equal values mean that the solver is out of date.
            if (solver.FixedRotation == body.Turns)
                solver.FixedRotation = !body.Turns;
            if (solid.Mass != body.Mass)
                Weigh(solid, body.Mass);
        }
        // Only what is new: being told wakes a body that rests.
        if (solid.Velocity != body.Velocity)
            solver.LinearVelocity = ToFlat(solid.Velocity = body.Velocity);
        if (solid.Spin != body.Spin)
            solver.AngularVelocity = (solid.Spin = body.Spin).Z * Poses.DegreesToRadians;
    }

    private void Read(Body body, Solid solid)
    {
        var solver = solid.Body;
        // The solver knows no depth, so the body's own is kept.
        var depth = body.TakePose().Place.Z;
        body.Velocity = solid.Velocity = ToSpace(solver.LinearVelocity);
        body.Spin = solid.Spin = new Vector3(0, 0, solver.AngularVelocity / Poses.DegreesToRadians);
        // Half the angle, as a quaternion wants it; this undoes the arctangent in Load.
        var (sin, cos) = MathF.SinCos(solver.Rotation / 2);
        body.Move(new Body.Pose(ToSpace(solver.Position) with { Z = depth }, new Quaternion(0, 0, sin, cos)));
    }

    // ---- Shapes

    /// <summary>Gives the library the body's colliders anew if others are there than before, or it has grown.</summary>
    private void TakeShapes(Body body, Solid solid, Vector3 place, float angle, Vector3 size)
    {
        m_colliders.Clear();
        Collect(body.Object, body, m_colliders);
        // The number may have grown because of another body. Leaving the same shapes alone keeps
        // their contacts.
        if (solid.Size == size && CollectionsMarshal.AsSpan(m_colliders).SequenceEqual(CollectionsMarshal.AsSpan(solid.Colliders)))
            return;
        solid.Size = size;
        solid.Colliders.Clear();
        solid.Colliders.AddRange(m_colliders);
        while (solid.Body.FixtureList.Count > 0)
            solid.Body.Remove(solid.Body.FixtureList[0]);
        // Shapes are stored relative to the body. With the body at (3, 0) and turned by 90
        // degrees, the world point (3, 2) becomes (0, 2) and, turned back, (2, 0).
        var back = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, -angle);
        foreach (var collider in m_colliders)
        {
            var first = solid.Body.FixtureList.Count;
            switch (collider)
            {
                case BoxCollider box:
                    var turn = box.Object.Rotation;
                    AddBox(box.Middle, Vector3.Transform(Vector3.UnitX, turn) * box.Half.X, Vector3.Transform(Vector3.UnitY, turn) * box.Half.Y);
                    break;
                case OutlineCollider outline:
                    var corners = new Vertices(outline.Corners.Length);
                    foreach (var corner in outline.Corners)
                        corners.Add(Local(new Vector3(corner, 0)));
                    solid.Body.CreatePolygon(corners, 1);
                    break;
                case RoundCollider round:
                    var (a, b) = round.Core;
                    AddCircle(a, round.WorldRadius);
                    if (a == b)
                        break;
                    AddCircle(b, round.WorldRadius);
                    // The box between the two circles: for a = (0, 0), b = (0, 4) and radius 1,
                    // right is (1, 0) and up is (0, 2), so it spans (-1, 0) to (1, 4).
                    AddBox((a + b) / 2, Vector3.Normalize(Vector3.Cross(b - a, Vector3.UnitZ)) * round.WorldRadius, (b - a) / 2);
                    break;
            }
            for (var i = first; i < solid.Body.FixtureList.Count; i++)
            {
                // Note finds the collider again by this tag. Shapes that share a group below 0
                // never meet.
                solid.Body.FixtureList[i].Tag = collider;
                // For the library those above 0 always meet.
                solid.Body.FixtureList[i].CollisionGroup = (short)-body.Group;
            }
        }
        // Both are given to all shapes.
        (solid.Mass, solid.Surface) = (0, (-1, -1));

        Flat Local(Vector3 point) => ToFlat(Vector3.Transform(point - place, back));

        void AddCircle(Vector3 middle, float radius) => solid.Body.CreateCircle(radius / m_unit, 1, Local(middle));

        void AddBox(Vector3 middle, Vector3 right, Vector3 up) =>
            solid.Body.CreatePolygon(new Vertices([Local(middle - right - up), Local(middle + right - up), Local(middle + right + up), Local(middle - right + up)]), 1);
    }

    private static void Collect(SceneObject place, Body body, List<Collider> found)
    {
        foreach (var component in place.Components)
            if (component is Collider { Running: true, Trigger: false } collider)
                found.Add(collider);
        // A child with a body of its own keeps its colliders, and those beneath it, for that body.
        foreach (var child in place.Children)
            if (child.Get<Body>() == null)
                Collect(child, body, found);
    }

    private static void Weigh(Solid solid, float mass)
    {
        solid.Mass = mass;
        solid.Body.ResetMassData();
        // Shapes start with density 1, so mass follows area: areas of 3 and 5 weigh 8, and a
        // wanted mass of 4 halves each density. The second reset makes the solver take this up.
        var density = mass / solid.Body.Mass;
        foreach (var fixture in solid.Body.FixtureList)
            fixture.Shape.Density *= density;
        solid.Body.ResetMassData();
    }

    // ---- Hits

    /// <summary>The library tells before the bounce: keep it until the step is over.</summary>
    private bool Note(Contact contact)
    {
        var (a, b) = ((Collider)contact.FixtureA.Tag, (Collider)contact.FixtureB.Tag);
        // Both orders are listed, so a pair is also recognised with its sides swapped, or when it
        // meets again in a later part of the step.
        foreach (var impact in m_impacts)
            // A pill has three shapes.
            if (impact.Own == a && impact.Other == b)
                return true;
        contact.GetWorldManifold(out var normal, out var points);
        var away = new Vector3(normal.X, normal.Y, 0);
        // The solver's normal points from A to B; turned round for A, it leads each collider away
        // from what it hit.
        m_impacts.Add(new Impact(a, b, ToSpace(points[0]) with { Z = a.Object.Position.Z }, -away));
        m_impacts.Add(new Impact(b, a, ToSpace(points[0]) with { Z = b.Object.Position.Z }, away));
        return true;
    }

    private Flat ToFlat(Vector3 way) => new(way.X / m_unit, way.Y / m_unit);

    /// <summary>
    /// Depth comes back as 0, so whoever needs a place in the scene must set Z.
    /// </summary>
    private Vector3 ToSpace(Flat way) => new(way.X * m_unit, way.Y * m_unit, 0);
}

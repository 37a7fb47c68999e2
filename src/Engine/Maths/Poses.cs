using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// Positions, turns and scales. The space is left-handed with y up; an unrotated camera looks along +z with +x on the
/// right. Angles are degrees.
/// </summary>
public static class Poses
{
    public const float DegreesToRadians = MathF.PI / 180;

    /// <summary>The rotation by degrees about z, then x, then y.</summary>
    public static Quaternion Euler(Vector3 degrees) => Quaternion.CreateFromYawPitchRoll(
        degrees.Y * DegreesToRadians, degrees.X * DegreesToRadians, degrees.Z * DegreesToRadians);

    public static Quaternion Euler(float x, float y, float z) => Euler(new Vector3(x, y, z));

    /// <summary>The way back, with x from -90 to 90 and the others from 0 to 360.</summary>
    public static Vector3 ToEuler(Quaternion q)
    {
        var sinX = 2 * (q.W * q.X - q.Y * q.Z);
        if (MathF.Abs(sinX) > 0.99999f)
            return new Vector3(MathF.CopySign(90, sinX), Turn(2 * MathF.Atan2(q.Y, q.W)), 0);
        return new Vector3(
            MathF.Asin(sinX) / DegreesToRadians,
            Turn(MathF.Atan2(2 * (q.W * q.Y + q.X * q.Z), 1 - 2 * (q.X * q.X + q.Y * q.Y))),
            Turn(MathF.Atan2(2 * (q.W * q.Z + q.X * q.Y), 1 - 2 * (q.X * q.X + q.Z * q.Z))));

        static float Turn(float radians)
        {
            var degrees = MathF.Round(radians / DegreesToRadians, 4) % 360;
            return degrees < 0 ? degrees + 360 : degrees;
        }
    }

    /// <summary>A unit rotation; four zeros, as old files have them, count as none.</summary>
    public static Quaternion Normalize(Quaternion q) => q.LengthSquared() < 1e-12f ? Quaternion.Identity : Quaternion.Normalize(q);

    public static Matrix4x4 Matrix(Vector3 position, Quaternion rotation, Vector3 scale)
    {
        var matrix = Matrix4x4.CreateFromQuaternion(rotation);
        matrix.M11 *= scale.X;
        matrix.M12 *= scale.X;
        matrix.M13 *= scale.X;
        matrix.M21 *= scale.Y;
        matrix.M22 *= scale.Y;
        matrix.M23 *= scale.Y;
        matrix.M31 *= scale.Z;
        matrix.M32 *= scale.Z;
        matrix.M33 *= scale.Z;
        matrix.Translation = position;
        return matrix;
    }

    /// <summary>Lengths of the three axes; x is negative for a mirrored matrix.</summary>
    public static Vector3 ScaleOf(in Matrix4x4 matrix)
    {
        var x = new Vector3(matrix.M11, matrix.M12, matrix.M13).Length();
        var y = new Vector3(matrix.M21, matrix.M22, matrix.M23).Length();
        var z = new Vector3(matrix.M31, matrix.M32, matrix.M33).Length();
        return new Vector3(matrix.GetDeterminant() < 0 ? -x : x, y, z);
    }

    /// <summary>Divides part by part; a part divided by 0 stays as it is.</summary>
    public static Vector3 Divide(Vector3 a, Vector3 b) =>
        new(b.X == 0 ? a.X : a.X / b.X, b.Y == 0 ? a.Y : a.Y / b.Y, b.Z == 0 ? a.Z : a.Z / b.Z);

    /// <summary>The rotation whose forward axis points along a direction.</summary>
    public static Quaternion LookAlong(Vector3 direction, Vector3 up)
    {
        if (direction.LengthSquared() < 1e-12f)
            return Quaternion.Identity;
        var forward = Vector3.Normalize(direction);
        var right = Vector3.Cross(up, forward);
        if (right.LengthSquared() < 1e-10f)
            right = Vector3.Cross(MathF.Abs(forward.Y) > 0.9f ? Vector3.UnitZ : Vector3.UnitY, forward);
        right = Vector3.Normalize(right);
        var upright = Vector3.Cross(forward, right);
        return Quaternion.Normalize(Quaternion.CreateFromRotationMatrix(new Matrix4x4(
            right.X, right.Y, right.Z, 0,
            upright.X, upright.Y, upright.Z, 0,
            forward.X, forward.Y, forward.Z, 0,
            0, 0, 0, 1)));
    }

    /// <summary>Degrees between two rotations.</summary>
    public static float Angle(Quaternion a, Quaternion b) =>
        2 * MathF.Acos(Math.Min(1, MathF.Abs(Quaternion.Dot(a, b)))) / DegreesToRadians;

    /// <summary>Turns from one rotation towards another by at most so many degrees.</summary>
    public static Quaternion RotateTowards(Quaternion from, Quaternion to, float degrees)
    {
        var angle = Angle(from, to);
        return angle <= degrees ? to : Quaternion.Slerp(from, to, degrees / angle);
    }
}

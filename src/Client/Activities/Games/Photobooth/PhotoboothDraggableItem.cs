using System.Numerics;

namespace Nuvra.Activities.Photobooth;

/// <summary>Something that the player put into the picture and can push about.</summary>
public class PhotoboothDraggableItem : Component
{
    private const int FIRST_DEPTH = 100;

    /// <summary>Whatever is pushed out of the picture stays at its edge, where it can be grasped.</summary>
    private static readonly Vector2 REACH = new(610, 370);

    /// <summary>A decoration, as large as it was drawn.</summary>
    public void Init(PictureWidget shown, int index)
    {
        var picture = Object.Add<PictureWidget>();
        picture.Texture = shown.Texture;
        picture.Size = new Vector2(shown.Texture!.Width, shown.Texture.Height);
        Place(picture, index);
    }

    /// <summary>A sticker.</summary>
    public void Init(SpriteWidget shown, Vector2 size, int index)
    {
        var sprite = Object.Add<SpriteWidget>();
        (sprite.Atlas, sprite.Name, sprite.Size) = (shown.Atlas, shown.Name, size);
        Place(sprite, index);
    }

    private void Place(Widget widget, int index)
    {
        widget.Depth = index + FIRST_DEPTH;
        Object.SetLocal(new Vector3(0, 0, -0.1f * index), Quaternion.Identity, Vector3.One);
        Object.Add<TouchArea>().Dragged += way =>
        {
            var origin = Object.Parent!.LocalPosition;
            var middle = new Vector2(origin.X, origin.Y);
            var place = new Vector2(Object.LocalPosition.X, Object.LocalPosition.Y) + way;
            Object.LocalPosition = new Vector3(Vector2.Clamp(place, -REACH - middle, REACH - middle), Object.LocalPosition.Z);
        };
    }
}

/** What of a drawing has to be calculated again: each change marks what depends on it. */
export const Stale = {
  Transform: 1,
  TextTransform: 2,
  Bounds: 4,
  Geometry: 8,
  Content: 16,
  Brush: 32,
  Pen: 64,
} as const

const { Transform, TextTransform, Bounds, Geometry, Content, Brush, Pen } = Stale

/** By what has changed. */
export const StaleAfter = {
  Position: Transform | TextTransform | Bounds,
  Extents: Transform | TextTransform | Bounds | Geometry | Content,
  Rotation: Transform | TextTransform | Bounds,
  Geometry: Geometry | Content | TextTransform | Bounds,
  Fill: Brush,
  Line: Pen | Bounds,
  /** It has a font too. */
  Style: Brush | Pen | Bounds | Content | TextTransform,
  Text: Content | TextTransform,
  /** The parent, the group or the theme. */
  Everything: Transform | TextTransform | Bounds | Geometry | Content | Brush | Pen,
  /** What is drawn elsewhere or not at all: the drawing itself stays as it is. */
  Nothing: 0,
} as const

/** Parts of a drawing that have to be recalculated. Each change marks the parts that depend on it. */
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

/** Parts that have to be recalculated after each kind of change. */
export const StaleAfter = {
  Position: Transform | TextTransform | Bounds,
  Extents: Transform | TextTransform | Bounds | Geometry | Content,
  Rotation: Transform | TextTransform | Bounds,
  Geometry: Geometry | Content | TextTransform | Bounds,
  Fill: Brush,
  /** In text documents, the text keeps clear of the line. */
  Line: Pen | Bounds | Content | TextTransform,
  /** Shape style, which also contains a font. */
  Style: Brush | Pen | Bounds | Content | TextTransform,
  Text: Content | TextTransform,
  /** Change of the parent, the group or the theme. */
  Everything: Transform | TextTransform | Bounds | Geometry | Content | Brush | Pen,
  /** Change that doesn't affect how the drawing itself is shown. */
  Nothing: 0,
} as const

/**
 * Numbers from 10,000 to 10,299 in the history: classes of diagram objects, and changes of their properties (see
 * `ZylDFH`).
 */
export const SmartArtDFH = {
  // Classes
  Drawing: 10_000,
  DrawingPart: 10_001,

  // Parts of a diagram
  ArtType: 10_020,
  DataPart: 10_021,
  LayoutDefinition: 10_022,
  ColorDefinition: 10_023,
  StyleDefinition: 10_024,
} as const

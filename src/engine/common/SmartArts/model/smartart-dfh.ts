/** The numbers from 10,000 to 10,299: the classes of SmartArt objects, and the changes of what they hold (see `ZylDFH`). */
export const SmartArtDFH = {
  // Classes
  Drawing: 10_000,
  DrawingPart: 10_001,

  // What a graphic is made of
  ArtType: 10_020,
  DataPart: 10_021,
  LayoutDefinition: 10_022,
  ColorDefinition: 10_023,
  StyleDefinition: 10_024,
} as const

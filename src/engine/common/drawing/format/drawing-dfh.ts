/** Numbers of the change types and object classes of drawing records (see `ZylDFH`). */
export const DrawingDFH = {
  Theme: 1000,
  ThemeName: 1001,
  ThemeIsOverride: 1002,
  ThemeColorScheme: 1003,
  ThemeFontScheme: 1004,
  ThemeFormatScheme: 1005,
  ThemeShapeDefaults: 1006,
  ThemeLineDefaults: 1007,
  ThemeTextDefaults: 1008,
  ThemeExtraColorSchemes: 1009,
  ThemeCustomColors: 1010,
  ThemeOtherElements: 1011,

  CoreProps: 1020,
  CorePropsFields: 1021,

  WrapPolygon: 1030,
  WrapPolygonEdited: 1031,
  WrapPolygonPoints: 1032,
} as const

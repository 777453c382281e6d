/**
 * Numbers from 8,300 to 8,499: recorded changes of shapes and their text, and the classes of text bodies (see
 * `ZylDFH`).
 */
export const ShapeDFH = {
  // Classes
  TextBody: 8300,
  TextContent: 8301,

  // Properties that only shapes and table frames have
  HeldTextBody: 8310,
  TextBox: 8311,
  Table: 8312,

  // Properties of text bodies
  BodyProps: 8320,
  ListStyle: 8321,
  Content: 8322,
} as const

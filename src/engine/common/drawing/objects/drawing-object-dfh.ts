/** Numbers from 8,000 to 8,299: recorded changes of drawing objects, and their classes (see `ZylDFH`). */
export const DrawingObjectDFH = {
  // Classes
  Picture: 8000,
  Group: 8001,
  EmbeddedObject: 8002,
  Shape: 8003,
  Connector: 8004,
  TableFrame: 8005,

  // Properties of all drawings
  Parent: 8020,
  OuterGroup: 8021,
  ShapeProps: 8022,
  NonVisual: 8023,
  Style: 8024,
  PictureFill: 8025,
  PictureFillStart: 8026,
  PictureFillPart: 8027,
  PictureFillEnd: 8028,
  Deleted: 8029,
  ClientData: 8030,
  LocksText: 8031,
  Macro: 8032,
  TextLink: 8033,
  ModelId: 8034,
  AnchorCoords: 8035,
  PathCommand: 8036,
  Members: 8037,
  MembersRemoved: 8038,

  // Properties of shapes
  SignatureLine: 8040,
  UseBackgroundFill: 8041,
  IsWordShape: 8042,
  BodyProps: 8043,

  // Properties of embedded objects
  Data: 8050,
  ApplicationId: 8051,
  PixelSize: 8052,
  ObjectFile: 8053,
  OleType: 8054,
  BinaryData: 8055,
  Equation: 8056,

  /** Name of a slicer. It is numbered like the other changes of slicers, from 8,600. */
  SlicerName: 8601,

  // Parts of the non-visual properties
  Common: 8060,
  Application: 8061,
  Connection: 8062,
  Locks: 8063,

  // Parts of the shape properties
  BlackWhiteMode: 8070,
  Transform: 8071,
  Geometry: 8072,
  Fill: 8073,
  Line: 8074,
  Effects: 8075,
  EffectGraph: 8076,
  Scene3D: 8077,
  Shape3D: 8078,

  OffX: 8080,
  OffY: 8081,
  ExtX: 8082,
  ExtY: 8083,
  ChOffX: 8084,
  ChOffY: 8085,
  ChExtX: 8086,
  ChExtY: 8087,
  FlipH: 8088,
  FlipV: 8089,
  Rot: 8090,

  // Separate position and size of a shape's text
  TextTransform: 8100,
  TextOffX: 8101,
  TextOffY: 8102,
  TextExtX: 8103,
  TextExtY: 8104,
  TextRot: 8105,
} as const

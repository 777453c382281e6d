/** Numbers of the changes of text containers and of their classes, from 5,000 to 5,499. See `ZylDFH`. */
export const BlockDFH = {
  Container: 5000,
  AddElements: 5001,
  RemoveElements: 5002,

  /** Class of content controls around whole elements. */
  BlockControl: 5003,
  /** Change of the content controls that contain an element. */
  ElementControls: 5004,
} as const

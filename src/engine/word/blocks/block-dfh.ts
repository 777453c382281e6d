/** The numbers from 5,000 to 5,499: changes of containers of text, and the class of their objects (see `ZylDFH`). */
export const BlockDFH = {
  Container: 5000,
  AddElements: 5001,
  RemoveElements: 5002,

  /** Content controls around whole elements, and those that an element stands in. */
  BlockControl: 5003,
  ElementControls: 5004,
} as const

/** The numbers from 4,000 to 4,999: changes of paragraphs, and the class of their objects (see `ZylDFH`). */
export const ParagraphDFH = {
  Paragraph: 4000,

  AddItems: 4001,
  RemoveItems: 4002,
} as const

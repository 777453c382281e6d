/**
 * What a file calls the pictures of its drawings. Whoever reads or writes drawings puts it into the stream: the forms of
 * records get nothing else.
 */
export interface PictureNames {
  nameOf(id: string): string
  idOf(name: string): string
  /** Something was not read, and may name any picture of the document. */
  keepAll?(): void
}

/**
 * Maps the pictures of drawings to their names in a file. It is set on the stream while drawings are read or written,
 * because record formats have access to nothing else.
 */
export interface PictureNames {
  nameOf(id: string): string
  idOf(name: string): string
  /** Keeps all pictures of the document, because some content was not read and may refer to any of them. */
  keepAll?(): void
}

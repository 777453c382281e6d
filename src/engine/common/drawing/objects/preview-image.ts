/** A drawing as a picture, for programs that can't draw it. */
export interface PreviewImage {
  /** A data address, or that of the drawing's own picture. */
  readonly url: string
  readonly pixelWidth: number
  readonly pixelHeight: number
}

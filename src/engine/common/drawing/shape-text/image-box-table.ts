/** Positions of the pictures in a sprite with previews. Lengths are in layout pixels. */
interface ImageBoxes<Part> {
  readonly Id: number
  readonly W: number
  readonly H: number
  readonly Data: readonly Part[]
}

/** Position of a picture within its row. `Id` is the number of the picture. */
interface ImageBoxEntry {
  readonly Id: number
  readonly X: number
  readonly Y: number
}

export interface ImageBoxTable {
  readonly Data: readonly ImageBoxes<ImageBoxes<ImageBoxEntry>>[]
}

/** Width and height of a picture including the space around it. */
const box = 80
const colors = 5
const looksOfColor = 4

/** Sets the positions of the previews for text art styles, with one row for each theme colour. */
export function loadImageBoxTable(owner: { imageBoxes?: ImageBoxTable | undefined }): void {
  const items = Array.from({ length: colors }, (_row, Id) => {
    const entry = (_entry: unknown, column: number) => ({ Id: Id * looksOfColor + column, X: column * box, Y: 0 })
    return { Id, W: looksOfColor * box, H: box, Data: Array.from({ length: looksOfColor }, entry) }
  })
  owner.imageBoxes = { Data: [{ Id: 0, W: looksOfColor * box, H: colors * box, Data: items }] }
}

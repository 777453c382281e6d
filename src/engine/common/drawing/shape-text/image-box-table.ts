/** Where a list of pictures shows each of them. Lengths are in layout pixels. */
interface ImageBoxes<Part> {
  readonly Id: number
  readonly W: number
  readonly H: number
  readonly Data: readonly Part[]
}

/** In its item. `Id` says which picture. */
interface ImageBoxEntry {
  readonly Id: number
  readonly X: number
  readonly Y: number
}

export interface ImageBoxTable {
  readonly Data: readonly ImageBoxes<ImageBoxes<ImageBoxEntry>>[]
}

/** Of a picture with the space around it. */
const box = 80
const [colors, looksOfColor] = [5, 4]

/** The looks of text art, a row for each colour of the theme. */
export function loadImageBoxTable(owner: { imageBoxes?: ImageBoxTable | undefined }): void {
  const items = Array.from({ length: colors }, (_row, Id) => {
    const entry = (_entry: unknown, place: number) => ({ Id: Id * looksOfColor + place, X: place * box, Y: 0 })
    return { Id, W: looksOfColor * box, H: box, Data: Array.from({ length: looksOfColor }, entry) }
  })
  owner.imageBoxes = { Data: [{ Id: 0, W: looksOfColor * box, H: colors * box, Data: items }] }
}

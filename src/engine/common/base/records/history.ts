/*
 * Keeps changes grouped into points and steps through them, while each added change is also
 * appended to one stream. `index` is the point applied last, so `createPoint` must run before
 * `add`.
 */
import type { BinaryStreamReader } from '../binary-stream-reader'
import { MemoryStream } from '../memory-stream'

/** A stand-in for the real history: points of changes, undo and redo, and the bytes of every change. */
export interface Change<Target extends { readonly id: string } = { readonly id: string }> {
  readonly target: Target
  readonly type: number
  undo(): void
  redo(): void
  writeBody(stream: MemoryStream): void
  readBody(stream: BinaryStreamReader): void
}
export const history = {
  points: [] as Change[][],
  index: -1,
  stream: new MemoryStream(),
  createPoint(): void {
    // Drops undone points: with three points and one undone, `index` goes from 1 to 2 and the
    // third is cut off.
    this.points.length = ++this.index
    this.points.push([])
  },
  add(change: Change): void {
    this.points[this.index]?.push(change)
    this.stream.writeString(change.target.id)
    this.stream.writeInt32(change.type)
    change.writeBody(this.stream)
  },
  undo(): void {
    // Later changes may build on earlier ones, so they are undone first.
    for (const change of this.points[this.index--]?.toReversed() ?? []) change.undo()
  },
  redo(): void {
    for (const change of this.points[++this.index] ?? []) change.redo()
  },
}

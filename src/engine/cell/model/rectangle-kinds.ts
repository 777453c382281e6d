/** Field types for records that contain rectangles of cells. */
import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../common/base/memory-stream'
import { Kind, string } from '../../common/base/records/records'
import { filledList } from '../../common/drawing/format/field-kinds'
import { CellRectangle } from './cell-rectangle'

/** Stores a rectangle in the history format as four integers: first row, first column, last row, last column. */
class RectangleKind extends Kind<CellRectangle> {
  write(stream: MemoryStream, { r1, c1, r2, c2 }: CellRectangle): void {
    for (const edge of [r1, c1, r2, c2]) stream.writeInt32(edge)
  }

  read(stream: BinaryStreamReader): CellRectangle {
    const r1 = stream.readInt32()
    const c1 = stream.readInt32()
    const r2 = stream.readInt32()
    return new CellRectangle(c1, r1, stream.readInt32(), r2)
  }

  override toPlain(value: CellRectangle): string {
    return value.toA1()
  }

  override fromPlain(plain: unknown): CellRectangle | undefined {
    if (plain instanceof CellRectangle) return plain
    return typeof plain === 'string' ? CellRectangle.fromA1(plain) : undefined
  }

  override isSame(a: CellRectangle, b: CellRectangle): boolean {
    return a.isEqual(b)
  }
}

export const rectangle = new RectangleKind()
export const rectangles = filledList(rectangle)

/** Field type for a value that files store as text. If the text can't be converted, the field stays unset. */
class AsText<Value> extends Kind<Value> {
  private readonly toText: (value: Value) => string
  private readonly fromText: (text: string) => Value | undefined
  private readonly text: Kind<string, unknown>

  constructor(
    toText: (value: Value) => string,
    fromText: (text: string) => Value | undefined,
    text: Kind<string, unknown> = string,
  ) {
    super()
    this.toText = toText
    this.fromText = fromText
    this.text = text
  }

  override get withoutLength(): Kind<Value> {
    return new AsText(this.toText, this.fromText, this.text.withoutLength)
  }

  write(stream: MemoryStream, value: Value): void {
    this.text.write(stream, this.toText(value))
  }

  read(stream: BinaryStreamReader, length?: number): Value | undefined {
    return this.fromPlain(this.text.read(stream, length))
  }

  override toPlain(value: Value): string {
    return this.toText(value)
  }

  override fromPlain(plain: unknown): Value | undefined {
    return typeof plain === 'string' ? this.fromText(plain) : undefined
  }
}

/** One rectangle as it is stored in files, such as "A1:B2". */
export const rectangleText = new AsText<CellRectangle>(range => range.toA1(), CellRectangle.fromA1)
/** Several rectangles, separated by spaces. */
export const rectangleTexts = new AsText<readonly CellRectangle[]>(
  ranges => ranges.map(range => range.toA1()).join(' '),
  text => {
    const ranges = text.split(' ').map(CellRectangle.fromA1)
    const onSheet = ranges.filter(range => range !== undefined)
    return onSheet.length > 0 ? onSheet : undefined
  },
)

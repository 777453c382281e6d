import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { Kind, list } from '../../../common/base/records/records'
import { isLevel } from '../props/levels'

/** A part of a list marker: a character, or the index (0 to 8) of the level whose number is inserted. */
type LevelTextItem = string | number
type LevelText = readonly LevelTextItem[]

const ItemType = { Text: 1, Number: 2 } as const

class LevelTextItemKind extends Kind<LevelTextItem> {
  write(stream: MemoryStream, item: LevelTextItem): void {
    const isText = typeof item === 'string'
    stream.writeInt32(isText ? ItemType.Text : ItemType.Number)
    if (isText) stream.writeString(item)
    else stream.writeInt32(item)
  }

  read(stream: BinaryStreamReader): LevelTextItem | undefined {
    return this.fromPlain(stream.readInt32() === ItemType.Text ? stream.readString() : stream.readInt32())
  }

  override fromPlain(plain: unknown): LevelTextItem | undefined {
    if (typeof plain === 'string') return Array.from(plain)[0]
    return typeof plain === 'number' && isLevel(plain) ? plain : undefined
  }
}

export const levelText = list(new LevelTextItemKind())

/** Parses the text of a marker. "%1" to "%9" become the indexes of levels up to `deepest`; everything else is text. */
export function parseLevelText(text: string, deepest: number): LevelText {
  return text.split(/(%[1-9])/).flatMap((part, i): LevelText => {
    const level = Number(part[1]) - 1
    return i % 2 === 1 && level <= deepest ? [level] : Array.from(part)
  })
}

/** Returns the text of a marker, in which "%1" to "%9" are the numbers of levels. */
export function formatLevelText(items: LevelText): string {
  return items.map(item => (typeof item === 'string' ? item : `%${item + 1}`)).join('')
}

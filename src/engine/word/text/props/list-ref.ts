import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { int32, Kind, record, string } from '../../../common/base/records/records'

/** Lists, outlines and the text of shapes have the levels 0 to 8. */
export const levelCount = 9

export function isLevel(level: number): boolean {
  return Number.isInteger(level) && level >= 0 && level < levelCount
}

class LevelKind extends Kind<number> {
  override readonly valueType = int32.valueType
  private readonly validOf: (level: number) => number | undefined

  constructor(validOf: (level: number) => number | undefined) {
    super()
    this.validOf = validOf
  }

  write(stream: MemoryStream, level: number): void {
    stream.writeInt32(level)
  }

  read(stream: BinaryStreamReader): number | undefined {
    return this.validOf(stream.readInt32())
  }

  override fromPlain(plain: unknown): number | undefined {
    const level = int32.fromPlain(plain)
    return level === undefined ? undefined : this.validOf(level)
  }
}

function validLevel(level: number): number {
  return isLevel(level) ? level : 0
}

/** What is no level reads as 0. */
export const level = new LevelKind(validLevel)

/** In the place of an outline level: explicitly body text, whatever the style below says. */
export const bodyTextLevel = levelCount

/** What is neither a level nor body text reads as unset. */
export const outlineLevel = new LevelKind(given => (isLevel(given) || given === bodyTextLevel ? given : undefined))

/** The list that a paragraph stands in: the id of a list instance, and the paragraph's level there. */
export class CListRef extends record({ NumId: string, Lvl: level }) {
  /** An explicit "no list", which wins over the list of a style. */
  get isNone(): boolean {
    return this.NumId === noListId
  }
}

const noListId = '0'
export const noList = new CListRef({ NumId: noListId, Lvl: 0 }).share()

/** A level outside 0 to 8 becomes 0. */
export function listRef(listId: string, listLevel: number): CListRef {
  return new CListRef({ NumId: listId, Lvl: validLevel(listLevel) })
}

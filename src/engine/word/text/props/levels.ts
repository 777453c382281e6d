import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { int32, Kind } from '../../../common/base/records/records'

/** Number of levels in lists, outlines and the text of shapes. The levels are 0 to 8. */
export const levelCount = 9
export const levelIndexes: readonly number[] = Array.from({ length: levelCount }, (_, level) => level)

export const lastLevel = levelCount - 1

export function isLevel(level: number): boolean {
  return Number.isInteger(level) && level >= 0 && level < levelCount
}

export function validLevel(level: number): number {
  return isLevel(level) ? level : 0
}

/** Returns the nearest valid level. */
export function clampLevel(level: number): number {
  return Math.max(0, Math.min(level, lastLevel))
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

/** Kind for the level of a text. An invalid level is read as 0. */
export const level = new LevelKind(validLevel)

/** Kind for the index of a level. An invalid level is read as undefined. */
export const levelIndex = new LevelKind(value => (isLevel(value) ? value : undefined))

/** Outline level of explicit body text, whatever level the style has. */
export const bodyTextLevel = levelCount

/** Kind for an outline level, including `bodyTextLevel`. An invalid level is read as undefined. */
export const outlineLevel = new LevelKind(value => (isLevel(value) || value === bodyTextLevel ? value : undefined))

import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { nameOfCode } from '../../../common/base/constants/drawing-codes'
import type { MemoryStream } from '../../../common/base/memory-stream'
import {
  bool,
  enumeration,
  int32,
  nested,
  part,
  record,
  string,
  type Fields,
} from '../../../common/base/records/records'
import { CParagraphProps, Jc } from '../props/paragraph-props'
import { CRunProps } from '../props/run-props'
import { formatLevelText, levelText } from './level-text'
import { NumberingFormat } from './numbering-format'

/** What separates a marker from the text. */
export const Suff = { Tab: 0, Space: 1, Nothing: 2 } as const
export type Suff = (typeof Suff)[keyof typeof Suff]

/**
 * When a level begins again with its first number. A number k above 0 means only after level k - 1 (counted from 0) or
 * a higher level.
 */
export const Restart = { AfterAnyHigher: -1, Never: 0 } as const

/**
 * Numbering settings of very old documents. They have no effect, but are saved again unchanged. Lengths are in twips.
 */
export class CLegacyNumbering extends record({ Legacy: bool, Indent: int32, Space: int32 }) {}

/** One of the nine levels of a list. In lists, only `PStyle` and `Legacy` can be undefined. */
export class CListLevel extends record({
  /** Alignment of the marker at its position. */
  Jc: enumeration(Jc, int32).default(Jc.Left),
  Format: enumeration(NumberingFormat, int32).default(NumberingFormat.bullet),
  /** Id of the paragraph style that applies this level. `bindStyleToLevel` keeps the style and the level consistent. */
  PStyle: string,
  Start: int32.default(1),
  /** A value of `Restart`, or a number above 0. */
  Restart: int32.default(Restart.AfterAnyHigher),
  Suff: enumeration(Suff, int32).default(Suff.Tab),
  /** Text formatting of the marker. */
  TextPr: part(CRunProps).default(new CRunProps()),
  ParaPr: part(CParagraphProps).default(new CParagraphProps()),
  LvlText: levelText.default([]),
  Legacy: nested(CLegacyNumbering).aside,
  /** Whether the numbers of higher levels are decimal in this level's marker. */
  IsLegal: bool.default(false).aside,
}) {
  /** Sets the fields that the screens pass. Their `LvlText` is appended to the level's own. */
  setFromInterface(values: Partial<Fields<typeof CListLevel.rows>>): this {
    for (const { name, set } of CListLevel.fields) {
      const value: unknown = Reflect.get(values, name)
      if (value !== undefined && name !== 'LvlText') set(this, value)
    }
    this.LvlText = [...(this.LvlText ?? []), ...(values.LvlText ?? [])]
    return this
  }

  /**
   * Writes all fields without a mask. An empty string means that there is no style, and a flag says whether `Legacy`
   * follows.
   */
  override write(stream: MemoryStream): void {
    for (const { name, kind, get } of CListLevel.fields) {
      const value = get(this) ?? kind.fallback
      if (name === 'Legacy') stream.writeBool(value !== undefined)
      if (value !== undefined) kind.write(stream, value)
      else if (name === 'PStyle') stream.writeString('')
    }
  }

  override read(stream: BinaryStreamReader): this {
    for (const { name, kind, set } of CListLevel.fields) {
      const follows = name !== 'Legacy' || stream.readBool()
      set(this, (follows ? kind.read(stream) : undefined) ?? kind.fallback)
    }
    if (this.PStyle === '') this.PStyle = undefined
    return this
  }
}

export const defaultLevel: Readonly<CListLevel> = new CListLevel().setDefaults().share()

/** Returns the level with default values for its missing fields. */
export function completeLevel(level: Readonly<CListLevel>): Readonly<CListLevel> {
  return defaultLevel.copy().merge(level).share()
}

/** Returns a text by which list presets are recognised, or an empty string if the level has no known format. */
export function levelTemplateKey({ Format: format, LvlText: text = [] }: Readonly<CListLevel>): string {
  const name = format === undefined ? undefined : nameOfCode(NumberingFormat, format)
  return name === undefined ? '' : `${name}:${formatLevelText(text)}`
}

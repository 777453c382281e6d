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

/** What stands between a marker and the text. */
export const Suff = { Tab: 0, Space: 1, Nothing: 2 } as const
export type Suff = (typeof Suff)[keyof typeof Suff]

/** When a level begins anew; a number k above 0: only behind level k - 1, counted from 0, or a higher one. */
export const Restart = { AfterAnyHigher: -1, Never: 0 } as const

/** Settings of very old documents: nothing follows them, but files keep them. Lengths are in twips. */
export class CLegacyNumbering extends record({ Legacy: bool, Indent: int32, Space: int32 }) {}

/** One of the nine levels of a list. In lists only `PStyle` and `Legacy` are ever unset. */
export class CListLevel extends record({
  /** On which side of its place the marker stands. */
  Jc: enumeration(Jc, int32).default(Jc.Left),
  Format: enumeration(NumberingFormat, int32).default(NumberingFormat.bullet),
  /** The id of the paragraph style that brings this level. `bindStyleToLevel` keeps both sides right. */
  PStyle: string,
  Start: int32.default(1),
  /** `Restart`, or a number above 0. */
  Restart: int32.default(Restart.AfterAnyHigher),
  Suff: enumeration(Suff, int32).default(Suff.Tab),
  /** Of the marker. */
  TextPr: part(CRunProps).default(new CRunProps()),
  ParaPr: part(CParagraphProps).default(new CParagraphProps()),
  LvlText: levelText.default([]),
  Legacy: nested(CLegacyNumbering).aside,
  /** The numbers of higher levels are decimal in this level's marker. */
  IsLegal: bool.default(false).aside,
}) {
  /** Takes what the screens give; their text comes behind the level's own. */
  setFromInterface(given: Partial<Fields<typeof CListLevel.rows>>): this {
    for (const { name, set } of CListLevel.fields) {
      const value: unknown = Reflect.get(given, name)
      if (value !== undefined && name !== 'LvlText') set(this, value)
    }
    this.LvlText = [...(this.LvlText ?? []), ...(given.LvlText ?? [])]
    return this
  }

  /** All fields without a mask. An empty text stands for no style, and a flag says whether `Legacy` follows. */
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

/** The level with a value for what it does not say. */
export function completeLevel(level: Readonly<CListLevel>): Readonly<CListLevel> {
  return defaultLevel.copy().merge(level).share()
}

/** By this text, list presets are recognised; empty when the level has no known format. */
export function levelTemplateKey({ Format: format, LvlText: text = [] }: Readonly<CListLevel>): string {
  const name = format === undefined ? undefined : nameOfCode(NumberingFormat, format)
  return name === undefined ? '' : `${name}:${formatLevelText(text)}`
}

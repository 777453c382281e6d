import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import {
  bool,
  double,
  enumeration,
  int32,
  Kind,
  later,
  nested,
  part,
  record,
  string,
  type AnyRecord,
} from '../../../common/base/records/records'
import { CDocColor } from './doc-color'
import { CRunFonts, FontName } from './run-fonts'
import { CRunLanguage } from './run-language'

export const VertAlign = { Baseline: 0, SuperScript: 1, SubScript: 2 } as const

/** Explicitly no highlight, which wins over that of a style. */
export const HighlightNone = -1
type Highlight = CDocColor | typeof HighlightNone

class HighlightKind extends Kind<Highlight, Readonly<CDocColor> | typeof HighlightNone | undefined> {
  write(stream: MemoryStream, value: Highlight): void {
    stream.writeBool(value !== HighlightNone)
    if (value !== HighlightNone) value.write(stream)
  }

  read(stream: BinaryStreamReader): Highlight {
    return stream.readBool() ? new CDocColor().read(stream) : HighlightNone
  }

  override toPlain(value: Highlight): unknown {
    return value === HighlightNone ? value : value.toObject()
  }

  override fromPlain(plain: unknown): Highlight | undefined {
    return plain === HighlightNone ? plain : color.fromPlain(plain)
  }

  override isSame(a: Highlight, b: Highlight): boolean {
    return a !== HighlightNone && b !== HighlightNone && a.isEqual(b)
  }

  override share(value: Highlight): Highlight {
    return value === HighlightNone ? value : value.share()
  }
}

const color = nested(CDocColor)

/** The formatting of characters. Lengths are in mm, font sizes in points. */
export class CRunProps extends record({
  Bold: bool.default(false),
  Italic: bool.default(false),
  Strikeout: bool.default(false),
  Underline: bool.default(false),
  /** The font of all kinds of characters, where only one is given. */
  FontFamily: nested(FontName).default(new FontName({ Name: 'Times New Roman', Index: -1 })),
  FontSize: double.default(10),
  Color: color.default(new CDocColor({ r: 0, g: 0, b: 0, Auto: true })),
  VertAlign: enumeration(VertAlign).default(VertAlign.Baseline),
  Highlight: new HighlightKind().default(HighlightNone),
  /** The id of a character style. */
  RStyle: string,
  Spacing: double.default(0),
  DStrikeout: bool.default(false),
  Caps: bool.default(false),
  SmallCaps: bool.default(false),
  /** Above the baseline. */
  Position: double.default(0),
  RFonts: part(CRunFonts),
  BoldCS: bool.default(false),
  ItalicCS: bool.default(false),
  FontSizeCS: double.default(10),
  /** The text is complex script: the CS font, size, bold and italic hold. */
  CS: bool.default(false),
  RTL: bool.default(false),
  Lang: part(CRunLanguage),
  ExtraFlag: bool.default(false),
  ExtraKind: int32.default(0),
  WordOnlyValue: int32.aside,
  /** The values before a tracked change. */
  PrChange: later((): AnyRecord => CRunProps).aside,
}) {
  declare PrChange: Readonly<CRunProps> | undefined
}

import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { MemoryStream } from '../../../common/base/memory-stream'
import {
  bool,
  double,
  enumeration,
  fieldsFor,
  int32,
  Kind,
  nested,
  part,
  record,
  string,
  type AnyRecord,
  type ChangeRequest,
} from '../../../common/base/records/records'
import { CDrawingColor } from '../../../common/drawing/format/colors'
import { CFillSpec } from '../../../common/drawing/format/fills'
import { CLineSpec } from '../../../common/drawing/format/lines'
import { CFontRef } from '../../../common/drawing/format/shape-styles'
import type { CThemeFontScheme } from '../../../common/drawing/format/theme-fonts'
import { automaticBlack, CDocColor } from './doc-color'
import { propsChange, type PropsChange } from './review-info'
import { CRunFonts, FontName, fontNamed } from './run-fonts'
import { CRunLanguage } from './run-language'
import { shading } from './shading-border-measure'

export const VertAlign = { Baseline: 0, SuperScript: 1, SubScript: 2 } as const

/** Explicitly no highlight, which overrides the highlight of a style. */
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
const fill = nested(CFillSpec)

const Clear = 'clearing text of its look'

/** The formatting of characters. Lengths are in mm, font sizes in points. */
export class CRunProps extends record({
  Bold: bool.default(false),
  Italic: bool.default(false),
  Strikeout: bool.default(false),
  Underline: bool.default(false),
  /** One font for all kinds of characters. `RFonts` has a font for each kind. */
  FontFamily: nested(FontName).default(fontNamed('Times New Roman')),
  FontSize: double.default(10),
  Color: color.default(automaticBlack),
  VertAlign: enumeration(VertAlign).default(VertAlign.Baseline),
  Highlight: new HighlightKind().default(HighlightNone),
  /** Id of the character style. */
  RStyle: string,
  Spacing: double.default(0),
  DStrikeout: bool.default(false),
  Caps: bool.default(false),
  SmallCaps: bool.default(false),
  /** Distance above the baseline. */
  Position: double.default(0),
  RFonts: part(CRunFonts),
  BoldCS: bool.default(false),
  ItalicCS: bool.default(false),
  FontSizeCS: double.default(10),
  /** Whether the text is complex script, so that the CS font, size, bold and italic apply. */
  CS: bool.default(false).notFor(Clear),
  RTL: bool.default(false).notFor(Clear),
  Lang: part(CRunLanguage).notFor(Clear),
  /** Text colour as a fill. It takes precedence over `Color`. */
  Unifill: fill,
  /** In drawings, a font reference whose colour is used if `Color` is automatic. */
  FontRef: nested(CFontRef).notFor(Clear),
  Shd: shading.notFor(Clear),
  /** Kept for files, without any effect here. */
  ExtraFlag: bool.default(false).notFor(Clear),
  /** Kept for files, without any effect here. */
  ExtraKind: int32.default(0).notFor(Clear),
  /** Line around the glyphs. */
  TextOutline: nested(CLineSpec),
  /** Fill of the text, which takes precedence over `Unifill`. */
  TextFill: fill,
  /** Highlight colour in presentations. */
  HighlightColor: nested(CDrawingColor),
  /** Kept for files, without any effect here. */
  WordOnlyValue: int32.aside.notFor(Clear),
  PrChange: propsChange((): AnyRecord => CRunProps).aside.notFor(Clear),
}) {
  declare PrChange: PropsChange<CRunProps> | undefined

  /** Merges `other` into this record. A colour in `other` removes the fills of this record that would hide it. */
  override merge(other: this): this {
    super.merge(other)
    if (other.Color && !other.Unifill) this.Unifill = undefined
    if ((other.Color || other.Unifill) && !other.TextFill) this.TextFill = undefined
    return this
  }

  /** Replaces references to fonts of the theme by font names. */
  resolveThemeFonts(scheme: Readonly<CThemeFontScheme>): void {
    this.RFonts = this.RFonts.withThemeFonts(scheme)
    const name = this.FontFamily?.Name
    if (name !== undefined) this.FontFamily = fontNamed(scheme.resolveFontName(name))
  }

  /** Returns a copy for another document. `styleIds` maps the ids of character styles to those in that document. */
  copyWithStyleIds(styleIds: ReadonlyMap<string, string>): this {
    const copy = this.copy()
    if (this.RStyle !== undefined) copy.RStyle = styleIds.get(this.RStyle)
    const { PrChange: change } = this
    if (change) copy.PrChange = { before: change.before.copyWithStyleIds(styleIds), info: change.info }
    return copy
  }

  /**
   * Returns a copy without the properties that depend on the surroundings, for example for a diagram. The font size is
   * kept only if it has been customised there.
   */
  copyWithOptions({ isCustomText = false } = {}): this {
    const copy = this.copy()
    for (const name of boundToSurrounding) copy[name] = undefined
    if (!isCustomText) copy.FontSize = undefined
    return copy
  }

  describe(): string {
    const flag = (value: boolean | undefined, name: string): string =>
      value === undefined ? '' : `${value ? '' : 'No '}${name}; `
    return (
      'Text formatting: ' +
      flag(this.Bold, 'Bold') +
      flag(this.Italic, 'Italic') +
      flag(this.Strikeout, 'Strikeout') +
      flag(this.DStrikeout, 'Double Strikeout') +
      (this.FontSize === undefined ? '' : `${this.FontSize}FontSize; `)
    )
  }
}

/** Fields that are removed when the formatting of text is cleared. */
export const lookFields = fieldsFor(CRunProps, Clear)

const boundToSurrounding = ['RStyle', 'Position', 'BoldCS', 'ItalicCS', 'FontSizeCS', 'CS', 'RTL', 'PrChange'] as const

/** A request to format text. The last three fields are merged into the existing values instead of replacing them. */
export interface RunPropsRequest extends ChangeRequest<typeof CRunProps.rows> {
  readonly TextFillChange?: Readonly<CFillSpec>
  readonly OutlineChange?: Readonly<CLineSpec>
  readonly UnifillChange?: Readonly<CFillSpec>
}

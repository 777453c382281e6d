/*
 * Describes how character formatting is stored, by pairing properties with a record number and the
 * form of their value. `storedRunProps` is the result, and the save context writes runs with it.
 * Its entry for tracked changes stores earlier properties in this same form, so it is passed as a
 * function that is called only once the constant exists.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { type Form, propertyList } from '../../base/records/forms'
import { converted, Kind, string } from '../../base/records/records'
import { PropValueType } from '../../base/records/type-length-records'
import type { CDocColor } from '../../../word/text/props/doc-color'
import { CRunFonts, type FontName, fontNamed } from '../../../word/text/props/run-fonts'
import { CRunLanguage } from '../../../word/text/props/run-language'
import { CRunProps, HighlightNone } from '../../../word/text/props/run-props'
import { storedDrawingColor } from '../drawing/color-records'
import { storedLine } from '../drawing/line-records'
import { storedFontRef } from '../drawing/style-references'
import { storedColor, storedFill, storedShading } from './color-records'
import { LanguageProperty, ReviewRecord, RunFontsProperty, RunProperty } from './record-numbers'
import { trackedChange } from './review-info'

/**
 * Only the name of a font is stored, as an empty string if it is undefined, and `fontNamed` makes
 * the font again when reading.
 */
const fontName: Kind<FontName> = converted(string, ({ Name = '' }) => Name, fontNamed)

/**
 * The spread has to come first: later keys replace earlier ones, so these four get a number
 * together with a form instead of the bare number.
 */
const runFonts = propertyList(CRunFonts, {
  ...RunFontsProperty,
  Latin: [RunFontsProperty.Latin, fontName],
  EastAsia: [RunFontsProperty.EastAsia, fontName],
  HAnsi: [RunFontsProperty.HAnsi, fontName],
  CS: [RunFontsProperty.CS, fontName],
})

type Highlight = CDocColor | typeof HighlightNone

/** A highlight colour. A value without any bytes means that there is explicitly none. */
class StoredHighlight extends Kind<Highlight> {
  /**
   * The length has to vary, since it alone tells an explicit none from a colour.
   */
  override readonly valueType = PropValueType.Variable

  write(stream: MemoryStream, value: Highlight): void {
    // For `HighlightNone` nothing is written, which leaves a value of length 0.
    if (value !== HighlightNone) storedColor.write(stream, value)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): Highlight | undefined {
    // Length 0 is tested first, so that no colour is read from the bytes that follow an empty
    // value.
    return length === 0 ? HighlightNone : storedColor.read(stream)
  }
}

/** File format of the formatting of characters. Styles are stored with their ids in the file. */
export const storedRunProps: Form<CRunProps> = propertyList(CRunProps, {
  ...RunProperty,
  FontFamily: [RunProperty.FontFamily, fontName],
  Color: [RunProperty.Color, storedColor],
  Highlight: [RunProperty.Highlight, new StoredHighlight()],
  RFonts: [RunProperty.RFonts, runFonts],
  Lang: [RunProperty.Lang, propertyList(CRunLanguage, LanguageProperty)],
  Unifill: [RunProperty.Unifill, storedFill],
  FontRef: [RunProperty.FontRef, storedFontRef],
  Shd: [RunProperty.Shd, storedShading],
  TextOutline: [RunProperty.TextOutline, storedLine],
  TextFill: [RunProperty.TextFill, storedFill],
  HighlightColor: [RunProperty.HighlightColor, storedDrawingColor],
  PrChange: [RunProperty.PrChange, trackedChange(ReviewRecord.RunProps, () => storedRunProps)],
})

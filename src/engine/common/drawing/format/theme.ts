import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { history } from '../../base/history/history'
import type { SharedSource } from '../../base/history/recalc-data'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import { recordedFields } from '../../base/records/recorded-fields'
import { bool, list, nested, part, record, string } from '../../base/records/records'
import { bytes } from './bytes-kind'
import { CColorMapping } from './color-mapping'
import { CThemeColorScheme } from './color-scheme'
import { drawingColor, type CDrawingColor, type ThemeColors } from './colors'
import { DrawingDFH } from './drawing-dfh'
import { CFormatObjectBase, propsPlace } from './format-object-base'
import { CThemeFormatScheme } from './format-scheme'
import { higherRecord } from './higher-records'
import { RGBA } from './rgba'
import { CShapeProps } from './shape-properties'
import { CShapeStyleRefs } from './shape-styles'
import { CTextBodyProps } from './text-body-properties'
import { CThemeFontScheme } from './theme-fonts'
import { refreshThemeOwner, ThemeChange } from './theme-refresh'

export { CThemeColorScheme } from './color-scheme'

/** Further colours that a theme offers, with the mapping that belongs to them. */
export class CExtraColorScheme extends record({ clrScheme: part(CThemeColorScheme), clrMap: part(CColorMapping) }) {}

/** A colour that somebody added to the palette. */
export class CCustomColor extends record({ name: string, color: drawingColor }) {}

/** How new shapes, lines or text boxes of a document look. */
export class CObjectDefaults extends record({
  spPr: part(CShapeProps),
  bodyPr: part(CTextBodyProps),
  lstStyle: higherRecord('textListStyle'),
  style: nested(CShapeStyleRefs),
}) {}

export class CThemeProps extends record({
  name: string,
  isThemeOverride: bool,
  clrScheme: part(CThemeColorScheme),
  fontScheme: part(CThemeFontScheme),
  fmtScheme: part(CThemeFormatScheme),
  spDef: nested(CObjectDefaults),
  lnDef: nested(CObjectDefaults),
  txDef: nested(CObjectDefaults),
  extraClrSchemeLst: list(nested(CExtraColorScheme)),
  custClrLst: list(nested(CCustomColor)),
  /** What files have beside the colours, fonts and styles, and nobody here reads. */
  otherElements: bytes,
}) {}

/** The theme of a document, of a master or of notes. */
export class CDrawingTheme extends CFormatObjectBase<CThemeProps> implements ThemeColors, SharedSource<ThemeChange> {
  readonly classNumber = DrawingDFH.Theme
  /** Every change raises it, undo and redo included: what was computed from the theme holds while it stands. */
  changeCount = 0
  private slotColors: readonly (Readonly<RGBA> | undefined)[] = []
  private slotColorsOf: Readonly<CThemeColorScheme> | undefined

  constructor(props = new CThemeProps(), id?: string) {
    super(props, id)
  }

  /** The colour of the slot itself: its modifiers do not reach the colours that refer to it. */
  getSlotColor(slot: ThemeColorSlot): Readonly<RGBA> | undefined {
    const scheme = this.props.clrScheme
    if (this.slotColorsOf !== scheme) {
      this.slotColorsOf = scheme
      this.slotColors = Object.values(ThemeColorSlot).map(place => colorWithoutMods(scheme.getColor(place)))
    }
    return this.slotColors[slot]
  }

  setSlotColor(slot: ThemeColorSlot, color: Readonly<CDrawingColor>): void {
    const scheme = this.props.clrScheme.copy()
    scheme.setColor(slot, color)
    themeFields.clrScheme.set(this, scheme)
  }

  /** Adds the names of the theme's fonts. */
  collectFonts(fonts: Set<string>): void {
    this.props.fontScheme.collectFonts(fonts)
  }

  /** Follows every change. */
  onChange(change: ThemeChange): void {
    this.changeCount++
    history.recalcData.addSource(this, change)
  }

  markUsers(changes: ReadonlySet<ThemeChange>): void {
    for (const change of Object.values(ThemeChange)) if (changes.has(change)) refreshThemeOwner(this, change)
  }
}

function colorWithoutMods(color: Readonly<CDrawingColor> | undefined): Readonly<RGBA> | undefined {
  const value = new RGBA()
  return color?.color?.resolve({}, value) ? value : undefined
}

registerObjectClass(DrawingDFH.Theme, id => new CDrawingTheme(undefined, id))

const nameChanged = (theme: CDrawingTheme): void => theme.onChange(ThemeChange.Name)
const extraColorsChanged = (theme: CDrawingTheme): void => theme.onChange(ThemeChange.ExtraColorSchemes)
const contentChanged = (theme: CDrawingTheme): void => theme.onChange(ThemeChange.Content)

/** The recorded setters of a theme. */
export const themeFields = recordedFields(CThemeProps, propsPlace(contentChanged), {
  name: [DrawingDFH.ThemeName, nameChanged],
  isThemeOverride: [DrawingDFH.ThemeIsOverride, nameChanged],
  clrScheme: DrawingDFH.ThemeColorScheme,
  fontScheme: DrawingDFH.ThemeFontScheme,
  fmtScheme: DrawingDFH.ThemeFormatScheme,
  spDef: DrawingDFH.ThemeShapeDefaults,
  lnDef: DrawingDFH.ThemeLineDefaults,
  txDef: DrawingDFH.ThemeTextDefaults,
  extraClrSchemeLst: [DrawingDFH.ThemeExtraColorSchemes, extraColorsChanged],
  custClrLst: [DrawingDFH.ThemeCustomColors, extraColorsChanged],
  otherElements: DrawingDFH.ThemeOtherElements,
})

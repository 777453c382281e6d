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
import { CFormatObjectBase, propsAccessor } from './format-object-base'
import { CThemeFormatScheme } from './format-scheme'
import { higherRecord } from './higher-records'
import { RGBA } from './rgba'
import { CShapeProps } from './shape-properties'
import { CShapeStyleRefs } from './shape-styles'
import { CTextBodyProps } from './text-body-properties'
import { CThemeFontScheme } from './theme-fonts'
import { refreshThemeOwner, ThemeChange } from './theme-refresh'

export { CThemeColorScheme } from './color-scheme'

/** Additional colour scheme that a theme offers, with its colour mapping. */
export class CExtraColorScheme extends record({ clrScheme: part(CThemeColorScheme), clrMap: part(CColorMapping) }) {}

/** Colour that a user added to the palette. */
export class CCustomColor extends record({ name: string, color: drawingColor }) {}

/** Default style of new shapes, lines or text boxes in a document. */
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
  /** Parts of a theme in a file that the program doesn't interpret. They are saved unchanged. */
  otherElements: bytes,
}) {}

/** Theme of a document, of a master or of notes. */
export class CDrawingTheme extends CFormatObjectBase<CThemeProps> implements ThemeColors, SharedSource<ThemeChange> {
  readonly classNumber = DrawingDFH.Theme
  /**
   * Increases with every change, including undo and redo. Values computed from the theme are valid until it changes.
   */
  changeCount = 0
  private slotColors: readonly (Readonly<RGBA> | undefined)[] = []
  private slotColorsOf: Readonly<CThemeColorScheme> | undefined

  constructor(props = new CThemeProps(), id?: string) {
    super(props, id)
  }

  /**
   * Returns the colour of a slot, or undefined if the theme has none. Leaves out its modifiers, because these don't
   * affect the colours that refer to the slot.
   */
  getSlotColor(slot: ThemeColorSlot): Readonly<RGBA> | undefined {
    const scheme = this.props.clrScheme
    if (this.slotColorsOf !== scheme) {
      this.slotColorsOf = scheme
      this.slotColors = Object.values(ThemeColorSlot).map(slot => colorWithoutMods(scheme.getColor(slot)))
    }
    return this.slotColors[slot]
  }

  setSlotColor(slot: ThemeColorSlot, color: Readonly<CDrawingColor>): void {
    const scheme = this.props.clrScheme.copy()
    scheme.setColor(slot, color)
    themeFields.clrScheme.set(this, scheme)
  }

  /** Adds the names of the theme's fonts to `fonts`. */
  collectFonts(fonts: Set<string>): void {
    this.props.fontScheme.collectFonts(fonts)
  }

  /** Called after every change, including undo and redo. */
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

/** Setters of a theme's fields that record their changes in the history. */
export const themeFields = recordedFields(CThemeProps, propsAccessor(contentChanged), {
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

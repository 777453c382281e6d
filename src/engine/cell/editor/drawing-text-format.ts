/** Reads and changes the formatting of texts in selected drawings, for the screens that format cells. */
import { TextAnchor } from '../../common/base/constants/drawing-codes'
import { applyDrawingProps } from '../../common/drawing/control/commands/apply-properties'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import { describeSelection } from '../../common/drawing/control/commands/describe-selection'
import { zyl_CShapeProperty } from '../../common/drawing/control/commands/interface-records'
import { formatTexts, getTargetTexts } from '../../common/drawing/control/text/text-commands'
import {
  getParagraphPropsOfSelection,
  getTextPropsOfSelection,
} from '../../common/drawing/control/text/text-properties'
import { solidFill } from '../../common/drawing/format/fills'
import { fromInterfaceColor } from '../../common/drawing/format/interface-colors'
import { RGBA } from '../../common/drawing/format/rgba'
import { addToParagraph } from '../../word/blocks/container-typing'
import { setParagraphAlignment } from '../../word/blocks/format-commands'
import { getSelectionTextProps } from '../../word/blocks/property-queries'
import { Jc } from '../../word/text/props/paragraph-props'
import { allFonts } from '../../word/text/props/run-fonts'
import type { RunPropsRequest } from '../../word/text/props/run-props'
import { CTextPrItem } from '../../word/text/run/text-pr-item'
import { HorizontalAlign, VerticalAlign } from '../format/cell-alignment'
import type { CellProperties } from './commands/format-commands'
import type { SelectionFormat } from './selection-format'

const { left, center, right, justify } = HorizontalAlign
/**
 * Read in both directions: by the second value to describe a selection, by the first to change it.
 * An alignment without a pair is reported as undefined.
 */
const alignments: readonly (readonly [HorizontalAlign, Jc])[] = [
  [left, Jc.Left],
  [center, Jc.Center],
  [right, Jc.Right],
  [justify, Jc.Justify],
]
const anchors: readonly (readonly [VerticalAlign, TextAnchor])[] = [
  [VerticalAlign.top, TextAnchor.t],
  [VerticalAlign.center, TextAnchor.ctr],
  [VerticalAlign.bottom, TextAnchor.b],
]

type TextProperty = 'fontName' | 'fontSize' | 'bold' | 'italic' | 'underline' | 'strikeout' | 'textColor'

/**
 * The mapped type demands an entry for each text property, and the keys also decide at run time
 * which names count as text properties.
 */
const requests: { readonly [Name in TextProperty]: (value: CellProperties[Name]) => RunPropsRequest } = {
  fontName: name => ({ RFonts: allFonts(name) }),
  fontSize: FontSize => ({ FontSize }),
  bold: Bold => ({ Bold }),
  italic: Italic => ({ Italic }),
  underline: Underline => ({ Underline }),
  strikeout: Strikeout => ({ Strikeout }),
  textColor: color => ({ Unifill: solidFill(fromInterfaceColor(color)) }),
}

const isTextProperty = (name: keyof CellProperties): name is TextProperty => name in requests

/**
 * Returns the common formatting of the selected texts, or undefined if there is no text. Properties are undefined if
 * they differ or if only cells have them.
 */
export function drawingTextFormat(controller: GraphicObjectsController): SelectionFormat | undefined {
  if (getTargetTexts(controller).length === 0) return undefined
  const text = getTextPropsOfSelection(controller)
  const alignment = getParagraphPropsOfSelection(controller)?.Jc
  const anchor = describeSelection(controller)?.value.ShapeProperties?.Anchor
  // `calculate` fills this object, so the hex text may only be built after that call.
  const color = new RGBA()
  const solid = text?.Unifill?.fill
  // This is false if the fill has no `color` member, and then no text colour is reported.
  const hasColor = solid && 'color' in solid && solid.color?.calculate(controller.owner.colorContext ?? {}, color)
  // Each part takes two digits, so 255, 128 and 0 give `ff8000`. Without the padding, the 0 would
  // shorten the text.
  const hex = [color.R, color.G, color.B].map(part => part.toString(16).padStart(2, '0')).join('')
  return {
    fontName: text?.RFonts.Latin?.Name ?? text?.FontFamily?.Name,
    fontSize: text?.FontSize,
    bold: text?.Bold,
    italic: text?.Italic,
    underline: text?.Underline,
    strikeout: text?.Strikeout,
    textColor: hasColor === false || !solid ? undefined : hex,
    horizontalAlign: alignments.find(([, jc]) => jc === alignment)?.[0],
    verticalAlign: anchors.find(([, value]) => value === anchor)?.[0],
    fill: undefined,
    wrap: undefined,
    angle: undefined,
    indent: undefined,
    numberFormat: undefined,
    numberKind: undefined,
    style: undefined,
  }
}

/**
 * Sets the font size of the selected texts. The texts of a chart keep their differences, so that its title stays larger
 * than its other texts.
 */
function setFontSize(controller: GraphicObjectsController, size: number): void {
  // Read once before any text changes, so that all differences are measured from the same size.
  const { FontSize: shown } = getTextPropsOfSelection(controller) ?? {}
  formatTexts(controller, text => {
    const { FontSize: ownSize } = getSelectionTextProps(text) ?? {}
    // If the shown size is 10 and 12 is requested, a text of size 14 has a difference of 4 and
    // becomes 16. If either size is unknown, the text gets exactly the requested size.
    const difference = ownSize === undefined || shown === undefined ? 0 : ownSize - shown
    // The limit matters for texts smaller than the shown size: a difference of -8 with a requested
    // size of 5 would give -3, and becomes 1.
    addToParagraph(text, new CTextPrItem({ FontSize: Math.max(1, size + difference) }))
  })
}

/** Changes a property of the selected texts. Properties that only cells have are ignored. */
export function setDrawingTextProperty<Name extends keyof CellProperties>(
  controller: GraphicObjectsController,
  name: Name,
  value: CellProperties[Name],
): void {
  // This must come before the general case, because `fontSize` is also a key of `requests` and
  // would there give all texts the same size.
  if (name === 'fontSize' && typeof value === 'number') setFontSize(controller, value)
  else if (isTextProperty(name)) {
    // The compiler can't connect the type of `value` with the entry chosen by `name`, hence the
    // cast. The request is built once, but every text gets its own item.
    const request = requests[name](value as never)
    formatTexts(controller, text => addToParagraph(text, new CTextPrItem(request)))
  } else if (name === 'horizontalAlign') {
    // A value without a pair in the table aligns the paragraphs to the left.
    const jc = alignments.find(([align]) => align === value)?.[1] ?? Jc.Left
    formatTexts(controller, text => setParagraphAlignment(text, jc))
  } else if (name === 'verticalAlign') {
    // The anchor belongs to the shape and not to its paragraphs, so it goes through the drawing
    // properties instead of `formatTexts`. Without a matching pair, `Anchor` is undefined.
    const Anchor = anchors.find(([align]) => align === value)?.[1]
    applyDrawingProps(controller, Object.assign(new zyl_CShapeProperty(), { Anchor }))
  }
}

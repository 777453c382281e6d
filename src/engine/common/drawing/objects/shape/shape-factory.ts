import { CBlockContainer } from '../../../../word/blocks/block-container'
import { applyingToAll } from '../../../../word/blocks/container-selection'
import { setParagraphAlignment } from '../../../../word/blocks/format-commands'
import { CParagraphProps, Jc } from '../../../../word/text/props/paragraph-props'
import { CTextListStyle } from '../../../../word/text/styles/text-list-style'
import { LineEndType, TextAnchor, TextAutofit, TextWrap } from '../../../base/constants/drawing-codes'
import { history } from '../../../base/history/history'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { objectRegistry } from '../../../base/object-registry'
import type { FillBox } from '../../../graphics/renderer-base'
import { solidFillFromRgb, type CFillSpec } from '../../format/fills'
import { CLineEndSpec, CLineSpec } from '../../format/lines'
import { CShapeProps } from '../../format/shape-properties'
import { createDefaultShapeStyle, createPlainShapeStyle, type CShapeStyleRefs } from '../../format/shape-styles'
import { CTextAutofit, CTextBodyProps } from '../../format/text-body-properties'
import type { CDrawingTheme, CObjectDefaults } from '../../format/theme'
import { CTransform2D } from '../../format/transform'
import { presetGeometry } from '../../geometry/preset-geometries'
import { CShapeTextBody, CShapeTextBodyProps, textBodyFields } from '../../shape-text/shape-text-body'
import { CShapeTextContent } from '../../shape-text/shape-text-content'
import { CConnectorShape } from './connector-shape'
import { CDrawingProps, drawingFields } from '../drawing-props'
import { StaleAfter } from '../drawing-staleness'
import { Shape } from './shape'
import { createShapeText } from './shape-copy'

export interface NewShapeContext {
  readonly theme?: CDrawingTheme | undefined
  /** Whether the shape is placed in the text of a text document. */
  readonly isWordShape?: boolean
  /** Whether new text boxes are white with a line, which makes an empty one visible. */
  readonly showsTextBoxes?: boolean
}

/** Name of text boxes in the shape gallery. Their outline is a rectangle. */
const textBox = 'textRect'

/** Whether a name in the shape gallery means a line or connector, with or without arrows. */
export const isConnectorPreset = (name: string): boolean =>
  /^(line|straightConnector1|(bent|curved)Connector\d)(With(Two)?Arrows?)?$/.test(name)

/**
 * Creates a shape by its name in the shape gallery, with the theme's formatting for new shapes. The box is in mm. The
 * shape isn't placed yet, and has no text until `addTextContent` is called.
 */
export function createShape(name: string, { x, y, width, height }: FillBox, context: NewShapeContext = {}): Shape {
  const [, preset = name, arrows] = /^(.+)With(Arrow|TwoArrows)$/.exec(name) ?? []
  const { theme, isWordShape = false, showsTextBoxes = false } = context
  const isTextBox = preset === textBox
  const isConnector = isConnectorPreset(preset)
  const shape = isConnector ? new CConnectorShape() : new Shape()
  const { spDef, lnDef, txDef } = theme?.props ?? {}
  const defaults = isTextBox ? txDef : isConnector ? lnDef : spDef
  const style = defaults?.style ?? knownStyle(preset)
  const spPr = defaults?.spPr.copy() ?? new CShapeProps()
  spPr.xfrm = new CTransform2D({ offX: x, offY: y, extX: width, extY: height })
  spPr.geometry = presetGeometry(isTextBox ? 'rect' : preset)
  if (!isTextBox || showsTextBoxes) addMissingLook(spPr, style, { theme, isConnector, isTextBox })

  if (arrows) {
    const tailEnd = new CLineEndSpec({ type: LineEndType.triangle })
    spPr.ln = Object.assign(spPr.ln?.copy() ?? new CLineSpec(), {
      tailEnd,
      ...(arrows === 'TwoArrows' && { headEnd: tailEnd }),
    })
  }

  const bodyPr = createBodyProps(isTextBox, defaults)
  const props = new CDrawingProps({ style, spPr })
  if (isWordShape) Object.assign(props, { isWordShape, bodyPr })
  else if (!isConnector) {
    const lstStyle = createListStyle(isTextBox, defaults)
    props.txBody = new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, lstStyle }))
  }
  shape.props = props.share()
  shape.adoptText()
  return shape
}

/** Cache of styles, so that all new shapes of a kind share the same records. */
const styles = new Map<string, Readonly<CShapeStyleRefs>>()

function knownStyle(preset: string): Readonly<CShapeStyleRefs> {
  const found = styles.get(preset)
  if (found) return found
  const created = (preset === textBox ? createPlainShapeStyle() : createDefaultShapeStyle(preset)).share()
  const known = [...styles.values()].find(style => style.isEqual(created)) ?? created
  styles.set(preset, known)
  return known
}

/**
 * Sets a fill and a line for text boxes whose style has none, and for shapes whose style refers to one that the theme
 * lacks.
 */
function addMissingLook(
  spPr: CShapeProps,
  { fillRef, lnRef }: Readonly<CShapeStyleRefs>,
  options: { readonly theme: CDrawingTheme | undefined; readonly isConnector: boolean; readonly isTextBox: boolean },
): void {
  const { theme, isConnector, isTextBox } = options
  const { fill, ln } = newShapeDefaultFillAndLine()
  const { fmtScheme } = theme?.props ?? {}
  const hasFill = fillRef.idx ? fmtScheme?.fillStyle(fillRef.idx, fillRef.color) : !isTextBox
  const hasLine = lnRef.idx ? fmtScheme?.lineStyle(lnRef.idx, lnRef.color) : !isTextBox
  if (!isConnector && !hasFill) spPr.fill ??= fill
  if (!hasLine) spPr.ln ??= ln
}

function createBodyProps(
  isTextBox: boolean,
  defaults: Readonly<CObjectDefaults> | undefined,
): Readonly<CTextBodyProps> {
  const props = isTextBox ? boxProps : centredProps
  return defaults ? props.copy().merge(defaults.bodyPr) : props
}

const boxProps = new CTextBodyProps({
  anchor: TextAnchor.t,
  wrap: TextWrap.square,
  textFit: new CTextAutofit({ type: TextAutofit.spAutoFit }),
}).share()
const centredProps = new CTextBodyProps({ anchor: TextAnchor.ctr }).share()
const centredText = new CTextListStyle({ Lvl0: new CParagraphProps({ Jc: Jc.Center }) }).share()

function createListStyle(
  isTextBox: boolean,
  defaults: Readonly<CObjectDefaults> | undefined,
): Readonly<CTextListStyle> | undefined {
  if (defaults?.lstStyle instanceof CTextListStyle) return defaults.lstStyle
  return isTextBox ? undefined : centredText
}

/** Returns the formatting for shapes that get none from a style or theme: a white fill and a black line. */
export function newShapeDefaultFillAndLine(): { readonly fill: CFillSpec; readonly ln: CLineSpec } {
  return { fill: solidFillFromRgb(255, 255, 255), ln: new CLineSpec({ fill: solidFillFromRgb(0, 0, 0) }) }
}

/** Returns the text of a shape. If there is none, an empty text is added, which is recorded as a change. */
export function addTextContent(shape: Shape): CBlockContainer {
  const { ownText, draftText, textBody: body } = shape
  if (ownText) return ownText
  if (shape.props.isWordShape) {
    const text = draftText ?? createBoxText(shape)
    drawingFields.textBox.set(shape, text)
    return text
  }
  const content = draftText instanceof CShapeTextContent ? draftText : createShapeText()
  if (body) textBodyFields.content.set(body, content)
  else drawingFields.txBody.set(shape, new CShapeTextBody(new CShapeTextBodyProps({ content })))
  return content
}

/**
 * Gives a shape without a text an empty one, so that the cursor can be in it. This doesn't change the document: only
 * the first change of the text adds it to the shape.
 */
export function addDraftText(shape: Shape): CBlockContainer {
  const text = shape.props.isWordShape ? createBoxText(shape) : createShapeText()
  text.owner = shape
  shape.draftText = text
  shape.invalidate(StaleAfter.Text)
  history.keepDraftWhenChanged(() => {
    if (shape.draftText === text && objectRegistry.isNew(text)) addTextContent(shape)
  })
  return text
}

/** Creates the text of a shape in a text document, without recording changes. */
function createBoxText(shape: Shape): CBlockContainer {
  return runWithoutHistory(() => {
    const text = new CBlockContainer(shape, { frame: { x: 0, y: 0, xLimit: 0, yLimit: 20_000 } })
    if (shape.props.bodyPr?.anchor === TextAnchor.ctr)
      applyingToAll(text, centred => setParagraphAlignment(centred, Jc.Center))
    return text
  })
}

interface Size {
  readonly width: number
  readonly height: number
}

const squareSize: Size = { width: 25.4, height: 25.4 }
const sizes: readonly (readonly [names: RegExp, size: Size])[] = [
  [/^textRect$/, { width: 50.8, height: 12.7 }],
  [/^flowChart/, { width: 25.4, height: 17 }],
  [/(Brace|Bracket|bracePair|bracketPair)$/, { width: 6.4, height: 25.4 }],
]

/** Returns the size, in mm, of a shape that is inserted with a tap. */
export function getDefaultShapeSize(preset: string): Size {
  return sizes.find(([names]) => names.test(preset))?.[1] ?? squareSize
}

/*
 * Shows a fixed arrangement of shapes and one table frame whose texts can be edited, and serves as
 * the parent of these drawings. The constructor builds everything once and lists the text
 * containers. After that, layOut has to run before draw, because it fits and recalculates what
 * draw paints. Pointer positions go through containerAt, which returns the container to edit and
 * remembers the chosen shape for isTextTarget. The first edit sets a flag that stops layOut from
 * fitting all shapes again; from then on only the edited shape is fitted.
 */
import {
  LineEndType,
  PresetPattern,
  TextAutofit,
  VerticalText,
  c_oDashType,
} from '../../../engine/common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { rgbColor } from '../../../engine/common/drawing/format/colors'
import { createDefaultTheme } from '../../../engine/common/drawing/format/default-theme'
import { CEffectList, CEffectOuterShadow } from '../../../engine/common/drawing/format/effects'
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CLinearShade,
  CPatternFillSpec,
} from '../../../engine/common/drawing/format/fills'
import { CLineEndSpec, CLineSpec } from '../../../engine/common/drawing/format/lines'
import { CTextAutofit, CTextBodyProps, CTextWarp } from '../../../engine/common/drawing/format/text-body-properties'
import { CTransform2D } from '../../../engine/common/drawing/format/transform'
import type { DrawingParent } from '../../../engine/common/drawing/objects/drawing-parent'
import { drawingFields, shapeFields, transformFields } from '../../../engine/common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../engine/common/drawing/objects/graphic-object-base'
import type { Shape } from '../../../engine/common/drawing/objects/shape/shape'
import { addTextContent, createShape } from '../../../engine/common/drawing/objects/shape/shape-factory'
import { textBodyFields } from '../../../engine/common/drawing/shape-text/shape-text-body'
import { columnAt, hitTextArea } from '../../../engine/common/drawing/shape-text/shape-text-hits'
import { CTableFrame } from '../../../engine/common/drawing/objects/table-frame'
import { fitToText } from '../../../engine/common/drawing/shape-text/text-autofit'
import type { RendererBase } from '../../../engine/common/graphics/renderer-base'
import type { ViewPort } from '../../../engine/common/page/view-port'
import type { CBlockContainer } from '../../../engine/word/blocks/block-container'
import { Table } from '../../../engine/word/tables/table'
import { tableBorderFields } from '../../../engine/word/tables/table-changes'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { isParagraph } from '../../../engine/word/text/layout/paragraph-spacing'
import type { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import { CDocColor } from '../../../engine/word/text/props/doc-color'
import { BorderValue, CBorder } from '../../../engine/word/text/props/shading-border-measure'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import '../../../engine/word/text/registrations'
import type { EditedSample } from '../support/container-page'

/**
 * What a sample shape may have beyond its preset, box and text. Fill, line and shadow are applied
 * only if given, and `body` overrides single properties of the text body.
 */
interface Look {
  readonly size?: number
  readonly rot?: number
  readonly flipV?: boolean
  readonly fill?: CFillSpec
  readonly line?: CLineSpec
  readonly body?: ConstructorParameters<typeof CTextBodyProps>[0]
  readonly shadow?: boolean
}

type Box = readonly [x: number, y: number, width: number, height: number]

/**
 * Stops are counted in thousandths of a percent, so 100,000 is the end of the gradient. The angle
 * is in 60,000ths of a degree: 2,700,000 is 45 degrees.
 */
const gradient = new CFillSpec({
  fill: new CGradientFillSpec({
    gsLst: [
      new CGradientStop({ pos: 0, color: rgbColor(255, 214, 102) }),
      new CGradientStop({ pos: 100_000, color: rgbColor(235, 104, 65) }),
    ],
    lin: new CLinearShade({ angle: 2_700_000, scale: true }),
  }),
})
const hatch = new CFillSpec({
  fill: new CPatternFillSpec({
    ftype: PresetPattern.ltUpDiag,
    fgClr: rgbColor(79, 129, 189),
    bgClr: rgbColor(235, 242, 250),
  }),
})
/**
 * Line widths are in EMU, with 12,700 to a point, so this line is 1.5 points wide and the next one
 * 1 point.
 */
const ends = new CLineSpec({
  w: 19_050,
  prstDash: c_oDashType.dash,
  headEnd: new CLineEndSpec({ type: LineEndType.oval }),
  tailEnd: new CLineEndSpec({ type: LineEndType.triangle }),
})
const open = new CLineSpec({
  w: 12_700,
  headEnd: new CLineEndSpec({ type: LineEndType.diamond }),
  tailEnd: new CLineEndSpec({ type: LineEndType.stealth }),
})
/** Sample shapes, each of which shows text in a different way. */
export class SampleShapes implements EditedSample, DrawingParent {
  readonly id = objectRegistry.newId()
  readonly drawingParentKind = 'sheet'
  /**
   * The boxes below have to stay within this width and height. The rightmost ones end at 94, and
   * the table frame, the lowest, begins at 172.
   */
  readonly width = 98
  readonly height = 200
  readonly viewPort: ViewPort
  readonly colorContext = { theme: createDefaultTheme() }
  /**
   * The order is also the drawing order: later shapes lie over earlier ones, and containerAt
   * searches from the end to match.
   */
  readonly shapes: Shape[] = []
  private readonly frame = new CTableFrame()
  readonly containers: readonly CBlockContainer[]
  /**
   * The shape whose text was chosen last. It is undefined before the first choice and while the
   * table is chosen.
   */
  private target: Shape | undefined
  /**
   * Becomes true with the first edit and is not reset.
   */
  private isTyped = false

  constructor(viewPort: ViewPort) {
    this.viewPort = viewPort
    objectRegistry.register(this)
    runWithoutHistory(() => {
      this.addShapes()
      this.addTable(4, 172, 90)
    })
    // Can only be collected after shapes and table exist. Shapes without text content, such as the
    // connectors, contribute nothing.
    this.containers = [...this.shapes.flatMap(({ textContent }) => textContent ?? []), this.frame.content]
  }

  private addShapes(): void {
    this.add('star5', [4, 4, 40, 36], 'In a star', { size: 9, fill: gradient, shadow: true })
    // The rotation is in radians; a ninth of pi is 20 degrees.
    this.add('rect', [54, 9, 36, 16], 'A turned box', { size: 12, rot: Math.PI / 9 })
    this.add('roundRect', [54, 40, 36, 14], 'On its head', { size: 12, flipV: true, fill: hatch })
    this.add(
      'rect',
      [4, 62, 56, 24],
      'Two columns hold this text. It goes on at the top of the second one as soon as the first one is full.',
      {
        size: 9,
        body: { numCol: 2, spcCol: 3 },
      },
    )
    this.add('cube', [66, 60, 26, 34], 'Vertical text', { size: 12, body: { vert: VerticalText.vert } })
    this.add('textRect', [4, 92, 42, 10], 'A text box grows when more is typed', { size: 11 })
    // The explicit undefined matters: it clears the text fit that the copied body properties may
    // bring along, so that a warped text is not fitted as well.
    this.add('textRect', [50, 96, 44, 30], 'Text along an arch', {
      size: 14,
      body: { prstTxWarp: new CTextWarp({ prst: 'textArchUp' }), textFit: undefined },
    })
    this.add('textRect', [4, 122, 42, 14], 'Waves', {
      size: 14,
      body: { prstTxWarp: new CTextWarp({ prst: 'textWave1' }), textFit: undefined },
    })
    this.add('ellipse', [4, 140, 40, 26], 'This text is too long for its shape, and shrinks until it fits.', {
      size: 14,
      body: { textFit: new CTextAutofit({ type: TextAutofit.normAutofit }) },
    })
    this.add('straightConnector1', [50, 132, 40, 8], '', { line: ends })
    this.add('curvedConnector3', [50, 146, 40, 20], '', { line: open })
  }

  /**
   * Creates a shape, links it to this parent and applies its look. The text comes last, since it
   * needs the text body that createShape may have made.
   */
  private add(preset: string, [x, y, width, height]: Box, text: string, look: Look): void {
    const shape = createShape(preset, { x, y, width, height }, this.colorContext)
    drawingFields.deleted.set(shape, false)
    drawingFields.parent.set(shape, this)
    const { size, rot, flipV, fill, line, body, shadow } = look
    transformFields.rot.set(shape, rot)
    transformFields.flipV.set(shape, flipV)
    if (fill) shapeFields.fill.set(shape, fill)
    if (line) shapeFields.ln.set(shape, line)
    if (shadow) {
      const outerShdw = new CEffectOuterShadow()
      outerShdw.setOuterShadowPosition('tl')
      shapeFields.effectLst.set(shape, new CEffectList({ outerShdw }))
    }
    // Stored before the early return below, so that connectors, which have no text, are still laid
    // out and drawn.
    this.shapes.push(shape)
    const { textBody } = shape
    if (text === '' || !textBody) return
    // Works on a copy, so the properties already in the text body stay as they are. Object.assign
    // also copies keys whose value is undefined, which is how `textFit: undefined` takes effect.
    if (body) textBodyFields.bodyPr.set(textBody, Object.assign(textBody.props.bodyPr.copy(), body))
    const [paragraph] = addTextContent(shape).content
    // The content can also hold blocks of other kinds, so the check is needed before the block is
    // treated as a paragraph.
    if (isParagraph(paragraph)) setText(paragraph, text, size)
  }

  /**
   * Puts a table of two rows and three columns into the frame. The three grid columns of 30 add up
   * to the width of 90 that the constructor passes; change both together.
   */
  private addTable(x: number, y: number, width: number): void {
    const rows = [
      ['A table', 'in a', 'frame'],
      ['Its cells', 'hold text', 'too'],
    ]
    const table = new Table(undefined, { rows: 2, columns: 3, grid: [30, 30, 30], presentation: true })
    const line = new CBorder({ Value: BorderValue.Single, Size: 0.3, Color: new CDocColor({ r: 79, g: 129, b: 189 }) })
    const { Top, Bottom, Left, Right, InsideH, InsideV } = tableBorderFields
    // One shared border serves the four outer sides and the inner lines.
    for (const side of [Top, Bottom, Left, Right, InsideH, InsideV]) side.put(table, line.share())
    rows.forEach((cells, r) =>
      cells.forEach((text, c) => {
        const [paragraph] = table.rows[r]!.cells[c]!.content.content
        if (isParagraph(paragraph)) setText(paragraph, text, 11)
      }),
    )
    drawingFields.table.set(this.frame, table)
    shapeFields.xfrm.set(this.frame, new CTransform2D({ offX: x, offY: y, extX: width, extY: 10 }))
    drawingFields.deleted.set(this.frame, false)
    drawingFields.parent.set(this.frame, this)
  }

  onDrawingChanged(): void {}

  isTextTarget(drawing: object): boolean {
    return drawing === this.target
  }

  /**
   * Fits first and recalculates afterwards, so that the recalculation sees the fitted sizes.
   */
  layOut(): void {
    // Until the user types, shapes are fitted to their texts again, because the fonts are loaded later.
    runWithoutHistory(() => {
      if (!this.isTyped) for (const shape of this.shapes) fitToText(shape)
    })
    for (const shape of [...this.shapes, this.frame]) shape.recalculate()
  }

  /**
   * Draws the frame last and so on top, which is why containerAt tests it first.
   */
  draw(renderer: RendererBase): void {
    for (const shape of [...this.shapes, this.frame]) shape.draw(renderer)
  }

  /**
   * Finds the text to edit at a point. A point on a connector or on empty ground keeps the
   * previous shape, so its container is returned again; without a previous shape the result is
   * undefined.
   */
  containerAt(x: number, y: number): CBlockContainer | undefined {
    if (isInside(this.frame, x, y)) {
      this.target = undefined
      return this.frame.content
    }
    // The last match is the topmost shape. The text area is tested as well as the bounds, so text
    // that reaches beyond its shape can still be hit.
    const hit = this.shapes.findLast(shape => hitTextArea(shape, x, y) || isInside(shape, x, y))
    this.target = hit?.textContent ? hit : this.target
    return this.target?.textContent
  }

  /**
   * The columns of a text body take the place of pages here, as in the box with two columns. Note
   * that y comes before x in this signature, but after it in columnAt.
   */
  pageAt(y: number, x: number, container: CBlockContainer): number {
    return columnAt(container, x, y)
  }

  /**
   * An edit in the table finds no shape and fits nothing, yet it still ends the repeated fitting
   * in layOut.
   */
  onEdited(container: CBlockContainer): void {
    this.isTyped = true
    const shape = this.shapes.find(({ textContent }) => textContent === container)
    if (shape) fitToText(shape)
  }
}

/**
 * The paragraph mark and the run share the same properties, so text typed at the end can continue
 * in the same size.
 */
function setText(paragraph: CParagraph, text: string, size?: number): void {
  paragraph.markPr = new CRunProps({ FontSize: size }).share()
  paragraph.fill([createTextRun(text, paragraph.markPr)])
}

/**
 * The left and top edges count as inside, the right and bottom ones do not. With bounds from 4 to
 * 44, x = 4 is a hit and x = 44 is not, so boxes that touch never both match.
 */
function isInside({ bounds: { left, top, right, bottom } }: GraphicObjectBase, x: number, y: number): boolean {
  return left <= x && x < right && top <= y && y < bottom
}

/*
 * Builds a sheet of 98 by 150 mm with equations in plain paragraphs, in right-to-left text, in a
 * numbered list and inside a shape. The constructor makes two text containers, one for the sheet
 * and one within a rounded rectangle below it, and fills both from strings through the same
 * helper. Drawing goes through the pages of the sheet's text, so layout comes first. Finding the
 * container at a point depends on the top edge of the shape alone.
 */
import { runWithoutHistory } from '../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../engine/common/base/object-registry'
import { createDefaultTheme } from '../../engine/common/drawing/format/default-theme'
import type { DrawingParent } from '../../engine/common/drawing/objects/drawing-parent'
import { drawingFields } from '../../engine/common/drawing/objects/drawing-props'
import type { Shape } from '../../engine/common/drawing/objects/shape'
import { addTextContent, createShape } from '../../engine/common/drawing/objects/shape-factory'
import type { RendererBase } from '../../engine/common/graphics/renderer-base'
import type { ViewPort } from '../../engine/common/page/view-port'
import { CBlockContainer } from '../../engine/word/blocks/block-container'
import { drawPage } from '../../engine/word/blocks/container-drawing'
import { recalculateContainer } from '../../engine/word/blocks/container-layout'
import '../../engine/word/math/equation-paste'
import { equationOf } from '../../engine/word/math/math.test-model'
import { createTextRun } from '../../engine/word/text/fields/field-result'
import type { ParagraphItem } from '../../engine/word/text/item-contract'
import { CListDefinition, CListDefinitionProps } from '../../engine/word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../engine/word/text/numbering/list-instance'
import { CListLevel } from '../../engine/word/text/numbering/list-level'
import { parseLevelText } from '../../engine/word/text/numbering/level-text'
import { NumberingFormat } from '../../engine/word/text/numbering/numbering-format'
import { CNumberingTable } from '../../engine/word/text/numbering/numbering-table'
import type { CParagraph } from '../../engine/word/text/paragraph/paragraph'
import { TextSurroundings } from '../../engine/word/text/paragraph/text-surroundings'
import { listRef } from '../../engine/word/text/props/list-ref'
import { CParagraphIndent, CParagraphSpacing } from '../../engine/word/text/props/indent-spacing'
import { CParagraphProps } from '../../engine/word/text/props/paragraph-props'
import { CRunProps } from '../../engine/word/text/props/run-props'
import '../../engine/word/text/registrations'
import { addDefaultStyles } from '../../engine/word/text/styles/default-styles'
import { CStyleCollection } from '../../engine/word/text/styles/style-collection'
import type { EditedSample } from './container-page'

type Formatting = ConstructorParameters<typeof CParagraphProps>[0]

/** In mm. */
const margin = 6
/**
 * Also the border between the two containers in `containerAt`. The shape is 30 high and so ends at
 * 142, within the sheet's height of 150.
 */
const shapeTop = 112

/** Texts with equations, which stand between "$" signs. */
const texts: readonly (readonly [text: string, props?: Formatting])[] = [
  ['Without air, a stone falls $s=gt+c$ deep, and $v=gt$ fast. A grid $x+{a;b+c}-1$ stands in its line.'],
  ['$f(x)=ax+bx+cx+dx+ex-fx-gx+hx+ix+jx+kx-lx$'],
  ['$x={-b+{p;q};2a}$'],
  ['עברית $a=b+c$ עברית', { Bidi: true }],
]

/** In a numbered list: an equation beside text, and one alone. */
const listItems = ['A list has $x+1$ too,', '$y={a;b}$']

/** Equations wherever text can stand. */
export class SampleEquations implements EditedSample, DrawingParent {
  readonly id = objectRegistry.newId()
  readonly drawingParentKind = 'sheet'
  readonly width = 98
  readonly height = 150
  readonly colorContext = { theme: createDefaultTheme() }
  readonly containers: readonly CBlockContainer[]
  readonly viewPort: ViewPort
  private readonly text: CBlockContainer
  private readonly shape: Shape

  constructor(viewPort: ViewPort) {
    this.viewPort = viewPort
    objectRegistry.register(this)
    const styles = new CStyleCollection()
    addDefaultStyles(styles)
    const numbering = new CNumberingTable()
    const NumPr = listRef(addList(numbering), 0)
    const surroundings = new TextSurroundings({ ...this.colorContext, styles, numbering })
    // The text runs from 6 to 98 - 6 = 92. The lower limit of 1000 lies far beyond the sheet's
    // height of 150, so it doesn't stop the text at the sheet's edge.
    this.text = new CBlockContainer(
      { id: 'text', containerKind: 'comment', viewPort, surroundings, onContentChanged() {} },
      { frame: { x: margin, y: margin, xLimit: this.width - margin, yLimit: 1000 } },
    )
    // All changes to the shape and the text happen in this callback, so that building the sample
    // leaves no steps to undo.
    this.shape = runWithoutHistory(() => {
      const shape = createShape('roundRect', { x: margin, y: shapeTop, width: 86, height: 30 }, this.colorContext)
      drawingFields.deleted.set(shape, false)
      drawingFields.parent.set(shape, this)
      const inside = addTextContent(shape)
      inside.takeOut(0, inside.content.length)
      inside.putIn(0, [fill(inside.createParagraph(), 'In a shape: $E=m{c;2}$')])
      this.text.takeOut(0, this.text.content.length)
      // List items get the same form as the entries of `texts`, a string with formatting, so one
      // pass builds all six paragraphs: four from `texts`, then two that refer to the list.
      this.text.putIn(
        0,
        [...texts, ...listItems.map(text => [text, { NumPr }] as const)].map(([text, props]) => {
          const paragraph = this.text.createParagraph()
          // `props` comes after the default spacing, so an entry with a `Spacing` of its own would
          // replace the default as a whole.
          paragraph.pr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 3 }), ...props }).share()
          return fill(paragraph, text)
        }),
      )
      return shape
    })
    // `containerAt` relies on this order: the sheet's text at 0, the shape's text at 1. If the
    // shape had no text, the sheet's text would stand in both places.
    this.containers = [this.text, this.shape.textContent ?? this.text]
  }

  onDrawingChanged(): void {}

  isTextTarget(): boolean {
    return false
  }

  layOut(): void {
    recalculateContainer(this.text)
    this.shape.recalculate()
  }

  draw(renderer: RendererBase): void {
    for (const page of this.text.pages.keys()) drawPage(this.text, this.text.absolutePage(page), renderer)
    this.shape.draw(renderer)
  }

  /**
   * A point at a height of 111 belongs to the sheet's text, one at exactly 112 to the shape. The
   * horizontal position has no influence, so points beside the shape lead to its text too.
   */
  containerAt(_x: number, y: number): CBlockContainer | undefined {
    return this.containers[y < shapeTop ? 0 : 1]
  }

  pageAt(): number {
    return 0
  }
}

/**
 * The instance refers to its definition by id, so both go into the table. Paragraphs refer to the
 * instance, hence its id is returned. With a left indent of 7 and a first line of -6, the first
 * line starts at 1 and the others at 7.
 */
function addList(numbering: CNumberingTable): string {
  const ParaPr = new CParagraphProps({ Ind: new CParagraphIndent({ Left: 7, FirstLine: -6 }) })
  const level = new CListLevel({ Format: NumberingFormat.decimal, LvlText: parseLevelText('%1.', 0), ParaPr })
  const definition = new CListDefinition(new CListDefinitionProps({ Levels: [level] }))
  const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
  for (const item of [definition, list]) numbering.add(item)
  return list.id
}

/**
 * Splitting at "$" puts text at even indices and equations at odd ones: "A list has $x+1$ too,"
 * gives "A list has ", "x+1" and " too,". A string that begins with "$" yields an empty first
 * part, which becomes an empty run and keeps the equations at odd indices. An unpaired "$" would
 * turn the rest of the string into an equation.
 */
function fill(paragraph: CParagraph, text: string): CParagraph {
  const look = new CRunProps({ FontSize: 12 }).share()
  paragraph.markPr = look
  const items = text.split('$').map((part, i): ParagraphItem => {
    if (i % 2 === 0) return createTextRun(part, look)
    const equation = equationOf(part)
    equation.applyRunProps({ FontSize: 12 }, true)
    return equation
  })
  paragraph.fill(items)
  return paragraph
}

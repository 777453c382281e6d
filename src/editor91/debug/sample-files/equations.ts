/*
 * Sets up a sheet on which equations can be shown and edited in three surroundings: paragraphs, a
 * numbered list and a shape. The constructor builds one text container and one shape, fills both,
 * and keeps their containers in a fixed order that `containerAt` relies on. `layOut` recalculates
 * both parts and `draw` paints them; `draw` itself asks for no layout, so call `layOut` first and
 * again after a change. The sheet is also the parent of its shape, which is why it implements
 * `DrawingParent`.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { createDefaultTheme } from '../../../engine/common/drawing/format/default-theme'
import type { DrawingParent } from '../../../engine/common/drawing/objects/drawing-parent'
import { drawingFields } from '../../../engine/common/drawing/objects/drawing-props'
import type { Shape } from '../../../engine/common/drawing/objects/shape/shape'
import { addTextContent, createShape } from '../../../engine/common/drawing/objects/shape/shape-factory'
import type { RendererBase } from '../../../engine/common/graphics/renderer-base'
import type { ViewPort } from '../../../engine/common/page/view-port'
import { CBlockContainer } from '../../../engine/word/blocks/block-container'
import { drawPage } from '../../../engine/word/blocks/container-drawing'
import { recalculateContainer } from '../../../engine/word/blocks/container-layout'
import type { CEquation } from '../../../engine/word/math/all-math'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { CListDefinition, CListDefinitionProps } from '../../../engine/word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../../engine/word/text/numbering/list-instance'
import { CListLevel } from '../../../engine/word/text/numbering/list-level'
import { parseLevelText } from '../../../engine/word/text/numbering/level-text'
import { NumberingFormat } from '../../../engine/word/text/numbering/numbering-format'
import { CNumberingTable } from '../../../engine/word/text/numbering/numbering-table'
import type { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import { TextSurroundings } from '../../../engine/word/text/paragraph/text-surroundings'
import { listRef } from '../../../engine/word/text/props/list-ref'
import { CParagraphIndent, CParagraphSpacing } from '../../../engine/word/text/props/indent-spacing'
import { CParagraphProps } from '../../../engine/word/text/props/paragraph-props'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import '../../../engine/word/text/registrations'
import { addDefaultStyles } from '../../../engine/word/text/styles/default-styles'
import { CStyleCollection } from '../../../engine/word/text/styles/style-collection'
import type { EditedSample } from '../support/container-page'
import { energyFormula, knownFormulas, objectSamples, plainFormula } from './formulas'

type Formatting = ConstructorParameters<typeof CParagraphProps>[0]

/** Distance between the text and the edges of the sheet, in mm. */
const margin = 6
/** Distance of the shape from the top of the sheet, in mm. */
const shapeTop = 560

type Text = readonly (string | CEquation)[]

/**
 * This is a function so that each call makes new equations, since an equation can be in one place
 * only. The second entry is one long formula, wider than a line is meant to hold, and the third
 * mixes an equation into right-to-left text through `Bidi`.
 */
const texts = (): readonly (readonly [text: Text, props?: Formatting])[] => [
  [['Without air, a stone falls ', plainFormula('s=gt+c'), ' deep, and ', plainFormula('v=gt'), ' fast.']],
  [[plainFormula('f(x)=ax+bx+cx+dx+ex-fx-gx+hx+ix+jx+kx-lx')]],
  [['עברית ', plainFormula('a=b+c'), ' עברית'], { Bidi: true }],
]

/** Returns the items of a numbered list: an equation beside text, and an equation alone. */
const listItems = (): readonly Text[] => [['A list has ', plainFormula('x+1'), ' too,'], [energyFormula()]]

/** Sample with equations in paragraphs, in a numbered list and in a shape. */
export class SampleEquations implements EditedSample, DrawingParent {
  readonly id = objectRegistry.newId()
  readonly drawingParentKind = 'sheet'
  readonly width = 98
  readonly height = 600
  readonly colorContext = { theme: createDefaultTheme() }
  readonly containers: readonly CBlockContainer[]
  readonly viewPort: ViewPort
  private readonly text: CBlockContainer
  private readonly shape: Shape

  constructor(viewPort: ViewPort) {
    this.viewPort = viewPort
    // The sheet has its own id and is registered under it before any of its content is created.
    objectRegistry.register(this)
    const styles = new CStyleCollection()
    addDefaultStyles(styles)
    const numbering = new CNumberingTable()
    // Refers to the first level of the new list. Both list items get this same reference, so they
    // count on in one list.
    const NumPr = listRef(addList(numbering), 0)
    const surroundings = new TextSurroundings({ ...this.colorContext, styles, numbering })
    // The text is 86 mm wide: from the margin at 6 to 98 − 6 = 92, just as wide as the shape below
    // it. The limit of 1000 in height lies beyond the sheet's 600, so the sheet's height does not
    // limit the text.
    this.text = new CBlockContainer(
      { id: 'text', containerKind: 'comment', viewPort, surroundings, onContentChanged() {} },
      { frame: { x: margin, y: margin, xLimit: this.width - margin, yLimit: 1000 } },
    )
    // The callback fills both containers and then returns the shape, which lets the read-only
    // field be assigned from its result.
    this.shape = runWithoutHistory(() => {
      const shape = createShape('roundRect', { x: margin, y: shapeTop, width: 86, height: 30 }, this.colorContext)
      drawingFields.deleted.set(shape, false)
      drawingFields.parent.set(shape, this)
      const inside = addTextContent(shape)
      // Whatever the new text content starts with is taken out first, so that the shape ends up
      // with exactly one paragraph. The main text is emptied in the same way below.
      inside.takeOut(0, inside.content.length)
      inside.putIn(0, [fill(inside.createParagraph(), ['In a shape: ', energyFormula()])])
      this.text.takeOut(0, this.text.content.length)
      // The order is: the plain texts, the two list items, then each known formula and each object
      // sample in a paragraph of its own. The list items are given the same pair form as the texts
      // so that one `map` serves both.
      this.text.putIn(0, [
        ...[...texts(), ...listItems().map(text => [text, { NumPr }] as const)].map(([text, props]) =>
          fill(this.createParagraph(props), text),
        ),
        ...[...knownFormulas, ...objectSamples].map(formula => {
          const paragraph = this.createParagraph()
          // These paragraphs hold nothing but the equation, so only the equation gets a font size;
          // `fill` would also set the look of the paragraph mark.
          paragraph.fill([withSize(formula.create())])
          return paragraph
        }),
      ])
      return shape
    })
    // Index 0 must stay the main text and index 1 the text in the shape, because `containerAt`
    // picks by index. The fallback keeps two entries even if the shape had no text content.
    this.containers = [this.text, this.shape.textContent ?? this.text]
  }

  private createParagraph(props?: Formatting): CParagraph {
    const paragraph = this.text.createParagraph()
    // `props` is spread last, so a `Spacing` in it would replace the default distance of 3 as a
    // whole.
    paragraph.pr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 3 }), ...props }).share()
    return paragraph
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
    // Goes through the column indexes, not the columns, and asks for the page that belongs to each
    // one. The shape is drawn last, so it lies on top of the text.
    for (const page of this.text.columns.keys()) drawPage(this.text, this.text.pageOfColumn(page), renderer)
    this.shape.draw(renderer)
  }

  containerAt(_x: number, y: number): CBlockContainer | undefined {
    // Only the height counts. A point at 559 belongs to the text and one at 560 to the shape, even
    // if it lies beside the shape or below it.
    return this.containers[y < shapeTop ? 0 : 1]
  }

  pageAt(): number {
    return 0
  }
}

function addList(numbering: CNumberingTable): string {
  // The negative first line makes the number hang: it starts at 7 − 6 = 1, while the following
  // lines start at 7.
  const ParaPr = new CParagraphProps({ Ind: new CParagraphIndent({ Left: 7, FirstLine: -6 }) })
  const level = new CListLevel({ Format: NumberingFormat.decimal, LvlText: parseLevelText('%1.', 0), ParaPr })
  const definition = new CListDefinition(new CListDefinitionProps({ Levels: [level] }))
  const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
  // The instance refers to its definition only by id, so both must be in the table. The id
  // returned is that of the instance, which is what paragraphs refer to.
  for (const item of [definition, list]) numbering.add(item)
  return list.id
}

/**
 * Gives text, equations and the paragraph mark the same size of 12, so that all of the line
 * matches. The paragraph is changed in place and returned, which allows the call inside a list.
 */
function fill(paragraph: CParagraph, text: Text): CParagraph {
  const look = new CRunProps({ FontSize: 12 }).share()
  paragraph.markPr = look
  paragraph.fill(text.map(item => (typeof item === 'string' ? createTextRun(item, look) : withSize(item))))
  return paragraph
}

function withSize(equation: CEquation): CEquation {
  equation.applyRunProps({ FontSize: 12 }, true)
  return equation
}

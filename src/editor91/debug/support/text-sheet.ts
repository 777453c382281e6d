/*
 * Builds paragraphs for the text engine and acts as their container, without a whole document
 * around them. Subclasses fill the sheet with `add` and `addList`. `layOut` then works out the
 * list numbers, stacks the paragraphs and sets the height. `draw` and `paragraphAt` use the parts
 * which that leaves in the paragraphs, so they need a layout first, and a new one after each
 * change.
 */
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { createDefaultTheme } from '../../../engine/common/drawing/format/default-theme'
import type { RendererBase } from '../../../engine/common/graphics/renderer-base'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import type { LineInterval, ParagraphContainer } from '../../../engine/word/text/item-contract'
import { RecalcResult, type Bounds } from '../../../engine/word/text/layout/layout-records'
import { recalculatePart } from '../../../engine/word/text/layout/paragraph-layout'
import { CListDefinition, CListDefinitionProps } from '../../../engine/word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../../engine/word/text/numbering/list-instance'
import { CListLevel } from '../../../engine/word/text/numbering/list-level'
import { parseLevelText } from '../../../engine/word/text/numbering/level-text'
import { CListNumberingCalc } from '../../../engine/word/text/numbering/numbering-calc'
import { NumberingFormat } from '../../../engine/word/text/numbering/numbering-format'
import { CNumberingTable } from '../../../engine/word/text/numbering/numbering-table'
import { CParagraph } from '../../../engine/word/text/paragraph/paragraph'
import '../../../engine/word/text/paragraph/paragraph-block-element'
import { TextSurroundings } from '../../../engine/word/text/paragraph/text-surroundings'
import { CParagraphIndent, CParagraphSpacing } from '../../../engine/word/text/props/indent-spacing'
import { CParagraphProps } from '../../../engine/word/text/props/paragraph-props'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { addDefaultStyles } from '../../../engine/word/text/styles/default-styles'
import { CStyleCollection } from '../../../engine/word/text/styles/style-collection'

/**
 * A piece of text with properties that override the defaults set in `add`.
 */
export type Run = readonly [text: string, props?: ConstructorParameters<typeof CRunProps>[0]]

/** Distance between the text and the edges of the sheet, in mm. */
export const margin = 8

/** Paragraphs below each other, on a page of unlimited height. Lengths are in mm. */
export class TextSheet implements ParagraphContainer {
  readonly id = objectRegistry.newId()
  readonly surroundings: TextSurroundings
  paragraphs: readonly CParagraph[] = []
  readonly width: number
  height = 0
  /**
   * Filled by `layOut` for paragraphs in a list, and read by the paragraphs through `getNumbers`.
   */
  private readonly numbers = new Map<CParagraph, readonly number[]>()

  constructor(width: number) {
    this.width = width
    const styles = new CStyleCollection()
    addDefaultStyles(styles)
    this.surroundings = new TextSurroundings({ styles, theme: createDefaultTheme(), numbering: new CNumberingTable() })
  }

  /** Adds a list with numbers and returns its id. */
  protected addList(): string {
    // The first line starts at 10 - 7 = 3 mm and the others at 10 mm, which leaves room for the
    // number in front of the text.
    const ParaPr = new CParagraphProps({ Ind: new CParagraphIndent({ Left: 10, FirstLine: -7 }) })
    const level = new CListLevel({ Format: NumberingFormat.decimal, LvlText: parseLevelText('%1.', 0), ParaPr })
    // The list refers to its definition by id, so the definition is created first, and both go
    // into the table.
    const definition = new CListDefinition(new CListDefinitionProps({ Levels: [level] }))
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    for (const item of [definition, list]) this.surroundings.numbering?.add(item)
    return list.id
  }

  /** Adds a paragraph below the others. */
  protected add(props: ConstructorParameters<typeof CParagraphProps>[0], ...runs: readonly Run[]): CParagraph {
    const paragraph = new CParagraph(this)
    // Properties of the caller come last and replace whole entries: a `Spacing` passed in also
    // drops the 2.5 mm after the paragraph.
    paragraph.pr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 2.5 }), ...props }).share()
    paragraph.fill(
      runs.map(([text, look]) => {
        // Works the same way: a run that sets only `FontSize` keeps Arial and the 12 of
        // `FontSizeCS`.
        const props = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 11, FontSizeCS: 12, ...look })
        return createTextRun(text, props.share())
      }),
    )
    this.setParagraphs([...this.paragraphs, paragraph])
    return paragraph
  }

  /**
   * Also sets each paragraph's parent, index and neighbours. Assigning `paragraphs` directly would
   * leave these links stale, and the cursor follows them from one paragraph to the next.
   */
  setParagraphs(paragraphs: readonly CParagraph[]): void {
    this.paragraphs = paragraphs
    paragraphs.forEach((paragraph, index) => {
      Object.assign(paragraph, { parent: this, index, previous: paragraphs[index - 1], next: paragraphs[index + 1] })
    })
  }

  layOut(): void {
    // A new calculation for each layout starts the counting afresh. It has to see the paragraphs
    // in order, since a number depends on those before it.
    const calc = new CListNumberingCalc(this.surroundings.numbering!)
    for (const paragraph of this.paragraphs) {
      const numbers = calc.processParagraph(paragraph)?.current
      // A copy, so that nothing the calculation does to its array later can change the stored
      // numbers.
      if (numbers) this.numbers.set(paragraph, numbers.slice())
      else this.numbers.delete(paragraph)
    }
    let y = margin
    for (const paragraph of this.paragraphs) {
      // On a sheet 210 mm wide the text runs from 8 to 202 mm. The large `yLimit` stands in for a
      // page without an end.
      const box = { x: margin, y, xLimit: this.width - margin, yLimit: 10_000, page: 0, column: 0 }
      // The work is done in the condition: parts are laid out for page 0, 1 and so on until the
      // result has the `Finished` bit.
      for (let page = 0; !(recalculatePart(paragraph, page, box) & RecalcResult.Finished); page++);
      // The next paragraph starts where the last part of this one ends. Without parts, `y` stays
      // as it is.
      y = paragraph.parts.at(-1)?.bounds.bottom ?? y
    }
    this.height = y + margin
  }

  draw(renderer: RendererBase): void {
    // Draws the first part alone, which relies on `yLimit` being high enough for each paragraph to
    // fit into one.
    for (const paragraph of this.paragraphs) paragraph.drawPart(0, renderer)
  }

  paragraphAt(y: number): CParagraph {
    // A point above the text gives the first paragraph, and a point below it the last, through
    // index -1. The sheet must not be empty.
    const below = this.paragraphs.findIndex(({ parts }) => y < (parts[0]?.bounds.bottom ?? 0))
    return this.paragraphs.at(below < 0 ? -1 : below)!
  }

  // Methods for paragraphs

  getNumbers(paragraph: CParagraph): readonly number[] | undefined {
    return this.numbers.get(paragraph)
  }

  /**
   * A change does not start a layout; whoever edits the text has to ask for it.
   */
  onElementChanged(): void {}

  getHeaderFooterKind(): undefined {}

  isInNote(): boolean {
    return false
  }

  isInShape(): boolean {
    return false
  }

  isLastCellOfRow(): undefined {}

  getFloatIntervals(_band: Bounds, _page: number): readonly LineInterval[] {
    // No floating objects, so nothing narrows the lines.
    return []
  }
}

/*
 * Lays out and draws paragraphs without a whole document around them. The constructor builds the
 * styles, the numbering and all the paragraphs; layOut then computes the list numbers, stacks the
 * paragraphs and sets the height; draw and paragraphAt work on the pages that result. So layOut
 * has to run before these two, and again after each change. During layout the paragraphs turn back
 * to their container with questions, and the methods at the end answer them for a plain page
 * without notes, shapes or floating objects.
 */
import { objectRegistry } from '../../engine/common/base/object-registry'
import { createDefaultTheme } from '../../engine/common/drawing/format/default-theme'
import type { RendererBase } from '../../engine/common/graphics/renderer-base'
import type { LineInterval, ParagraphContainer } from '../../engine/word/text/item-contract'
import { RecalcResult } from '../../engine/word/text/layout/layout-records'
import { recalculatePage } from '../../engine/word/text/layout/paragraph-layout'
import { CListDefinition, CListDefinitionProps } from '../../engine/word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../engine/word/text/numbering/list-instance'
import { CListLevel } from '../../engine/word/text/numbering/list-level'
import { parseLevelText } from '../../engine/word/text/numbering/level-text'
import { CListNumberingCalc } from '../../engine/word/text/numbering/numbering-calc'
import { NumberingFormat } from '../../engine/word/text/numbering/numbering-format'
import { CNumberingTable } from '../../engine/word/text/numbering/numbering-table'
import { CParagraph } from '../../engine/word/text/paragraph/paragraph'
import '../../engine/word/text/paragraph/paragraph-block-element'
import { TextSurroundings } from '../../engine/word/text/paragraph/text-surroundings'
import { CDocColor } from '../../engine/word/text/props/doc-color'
import { CParagraphIndent, CParagraphSpacing } from '../../engine/word/text/props/indent-spacing'
import { listRef } from '../../engine/word/text/props/list-ref'
import { CParagraphBorders, CParagraphProps, Jc } from '../../engine/word/text/props/paragraph-props'
import { allFonts } from '../../engine/word/text/props/run-fonts'
import { CRunProps, VertAlign } from '../../engine/word/text/props/run-props'
import { BorderValue, CBorder, CShading, ShdClear } from '../../engine/word/text/props/shading-border-measure'
import { CTabStop, TabKind, TabLeader } from '../../engine/word/text/props/tab-stops'
import { createTextElement } from '../../engine/word/text/run/run-content'
import { CTextRun } from '../../engine/word/text/run/text-run'
import { addDefaultStyles } from '../../engine/word/text/styles/default-styles'
import { CStyleCollection } from '../../engine/word/text/styles/style-collection'

type Run = readonly [text: string, props?: ConstructorParameters<typeof CRunProps>[0]]

const margin = 8

/** A page with paragraphs of all kinds, one below the other. Lengths are in mm. */
export class SampleText implements ParagraphContainer {
  readonly id = objectRegistry.newId()
  readonly surroundings: TextSurroundings
  readonly paragraphs: CParagraph[] = []
  readonly width: number
  /**
   * Stays 0 until layOut has run.
   */
  height = 0
  /**
   * Filled by layOut and read through getNumbers; paragraphs outside a list have no entry.
   */
  private readonly numbers = new Map<CParagraph, readonly number[]>()

  constructor(width: number) {
    this.width = width
    const styles = new CStyleCollection()
    addDefaultStyles(styles)
    const numbering = new CNumberingTable()
    this.surroundings = new TextSurroundings({ styles, theme: createDefaultTheme(), numbering })
    // The list must exist before the text, because the numbered paragraphs refer to it by its id.
    const list = this.addList(numbering)
    this.fill(list.id)
  }

  private addList(numbering: CNumberingTable): CListInstance {
    // A hanging indent: the number starts at 10 - 7 = 3 mm, the text and all further lines at 10
    // mm.
    const ParaPr = new CParagraphProps({ Ind: new CParagraphIndent({ Left: 10, FirstLine: -7 }) })
    const level = new CListLevel({ Format: NumberingFormat.decimal, LvlText: parseLevelText('%1.', 0), ParaPr })
    const definition = new CListDefinition(new CListDefinitionProps({ Levels: [level] }))
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    // Both are needed in the table, since the instance names its definition only by id.
    for (const item of [definition, list]) numbering.add(item)
    return list
  }

  private add(props: ConstructorParameters<typeof CParagraphProps>[0], ...runs: readonly Run[]): void {
    const paragraph = new CParagraph(this)
    // Given props win over the default distance. A Spacing passed in replaces the default one
    // entirely, it is not merged with it.
    paragraph.pr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 2.5 }), ...props }).share()
    paragraph.fill(
      runs.map(([text, look]) => {
        const run = new CTextRun(paragraph)
        // The look overrides single values. A run with only FontSize set, like the title, keeps 12
        // for complex scripts such as Arabic.
        run.pr = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 11, FontSizeCS: 12, ...look }).share()
        // Array.from splits by code points, so a character made of two UTF-16 units becomes one
        // element and not two halves.
        run.fill(Array.from(text, character => createTextElement(character.codePointAt(0) ?? 0)!))
        return run
      }),
    )
    // Links the paragraph with its neighbour in both directions before it joins the list. The
    // index is read before the push and therefore equals its place.
    const previous = this.paragraphs.at(-1)
    paragraph.previous = previous
    if (previous) previous.next = paragraph
    paragraph.index = this.paragraphs.length
    this.paragraphs.push(paragraph)
  }

  private fill(listId: string): void {
    const bold = { Bold: true }
    this.add({ Jc: Jc.Center }, ['Agreement', { Bold: true, FontSize: 16 }])
    this.add(
      { Jc: Jc.Justify },
      ['Justified text fills its lines from edge to edge; only the last one of them ends where it ends. '],
      ['Bold', bold],
      [', '],
      ['italic', { Italic: true }],
      [', '],
      ['underlined', { Underline: true }],
      [' and '],
      ['struck', { Strikeout: true }],
      [' words, '],
      ['twice', { DStrikeout: true }],
      [', H'],
      ['2', { VertAlign: VertAlign.SubScript }],
      ['O, m'],
      ['3', { VertAlign: VertAlign.SuperScript }],
      [', '],
      ['highlighted text', { Highlight: new CDocColor({ r: 255, g: 255, b: 0 }) }],
      [' and '],
      ['Small Capitals', { SmallCaps: true }],
      ['.'],
    )
    // The tab stop lies on the right edge of the text: at a width of 210 it is 210 - 16 = 194 mm
    // from the left margin. Amounts end there, with dots leading up to them.
    const edge = this.width - 2 * margin
    const Tabs = [new CTabStop({ Pos: edge, Value: TabKind.Right, Leader: TabLeader.Dot })]
    this.add({ Tabs, Spacing: new CParagraphSpacing({ After: 0 }) }, ['Rent\t1,200.00'])
    this.add({ Tabs, Spacing: new CParagraphSpacing({ After: 0 }) }, ['Heating and water\t85.50'])
    this.add({ Tabs }, ['Sum\t1,285.50', bold])
    const NumPr = listRef(listId, 0)
    this.add({ NumPr }, ['The first item of a list, whose second line stands below its text and not below its number.'])
    this.add({ NumPr }, ['The second one.'])
    const line = new CBorder({
      Value: BorderValue.Single,
      Size: 0.35,
      Space: 1,
      Color: new CDocColor({ r: 68, g: 105, b: 149 }),
    })
    // Both boxed paragraphs below get the same borders, shading and indents. They form one box
    // because these match, with the Between line separating them; different values would split it.
    const Brd = new CParagraphBorders({ Top: line, Bottom: line, Left: line, Right: line, Between: line })
    const Shd = new CShading({ Value: ShdClear, Fill: new CDocColor({ r: 226, g: 235, b: 245 }) })
    const Ind = new CParagraphIndent({ Left: 3, Right: 3 })
    this.add({ Brd, Shd, Ind }, ['Boxed and shaded: neighbours with the same borders stand in one box.'])
    this.add({ Brd, Shd, Ind }, ['This is the second one of them.'])
    // Runs from right to left, with a Latin word, digits and brackets inside to put the ordering
    // of mixed directions to use.
    this.add(
      { Bidi: true },
      ['نص عربي يُقرأ من اليمين إلى اليسار، وفيه كلمة '],
      ['Latin'],
      [' والرقم 2026 (بين قوسين).'],
    )
    this.add({}, [
      '中文没有空格，一行可以在几乎任何两个字之间结束。标点符号不会出现在行首，“引号”也一样。',
      { RFonts: allFonts('SimSun') },
    ])
    this.add({}, ['ภาษาไทยเขียนติดกันโดยไม่มีช่องว่างระหว่างคำ', {}])
  }

  layOut(): void {
    // A new counter for each layout, so the numbers begin at 1 again. It has to see the paragraphs
    // in order, and all are numbered before the first is laid out, so that getNumbers can answer
    // by then.
    const calc = new CListNumberingCalc(this.surroundings.numbering!)
    for (const paragraph of this.paragraphs) {
      const numbers = calc.processParagraph(paragraph)?.current
      // Keeps a copy, so that later steps of the counter cannot alter what is stored here.
      if (numbers) this.numbers.set(paragraph, numbers.slice())
      else this.numbers.delete(paragraph)
    }
    let y = margin
    for (const paragraph of this.paragraphs) {
      // The limit is far below any of this text, so each paragraph should find room on its page 0,
      // the only one that draw asks for.
      const box = { x: margin, y, xLimit: this.width - margin, yLimit: 10_000, page: 0, column: 0 }
      // The result is a set of flags. The loop goes on page by page until the finished flag
      // appears, and all the work happens in its condition.
      for (let page = 0; !(recalculatePage(paragraph, page, box) & RecalcResult.Finished); page++);
      // The next paragraph starts where this one ends. One without pages takes up no height.
      y = paragraph.pages.at(-1)?.bounds.bottom ?? y
    }
    this.height = y + margin
  }

  draw(renderer: RendererBase): void {
    for (const paragraph of this.paragraphs) paragraph.drawPage(0, renderer)
  }

  paragraphAt(y: number): CParagraph {
    // Finds the first paragraph that ends below y. A point above the text gives the first one, a
    // point beneath it the last one, through index -1.
    const below = this.paragraphs.findIndex(({ pages }) => y < (pages[0]?.bounds.bottom ?? 0))
    return this.paragraphs.at(below < 0 ? -1 : below)!
  }

  // What paragraphs ask

  getNumbers(paragraph: CParagraph): readonly number[] | undefined {
    return this.numbers.get(paragraph)
  }

  /**
   * Changes are not followed up here; the caller has to lay out again.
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

  /**
   * Nothing floats on this page, so lines always have their full width.
   */
  getFloatIntervals(): readonly LineInterval[] {
    return []
  }
}

/*
 * Builds a page whose constructor adds one paragraph after another, each with other formatting:
 * alignment, run properties, tab stops with leaders, a list, boxed neighbours, and scripts that
 * run from right to left or have no spaces. Every paragraph goes through the inherited `add`,
 * which takes the paragraph properties first and then the runs, each an array of a text and
 * optional run properties. Objects for tabs, borders, shading and indents are built once and
 * passed to several paragraphs.
 */
import { CDocColor } from '../../../engine/word/text/props/doc-color'
import { CParagraphIndent, CParagraphSpacing } from '../../../engine/word/text/props/indent-spacing'
import { listRef } from '../../../engine/word/text/props/list-ref'
import { CParagraphBorders, Jc } from '../../../engine/word/text/props/paragraph-props'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { VertAlign } from '../../../engine/word/text/props/run-props'
import { BorderValue, CBorder, CShading, ShdClear } from '../../../engine/word/text/props/shading-border-measure'
import { CTabStop, TabKind, TabLeader } from '../../../engine/word/text/props/tab-stops'
import { margin, TextSheet } from '../support/text-sheet'

/** Page with paragraphs of all kinds. */
export class SampleText extends TextSheet {
  constructor(width: number) {
    super(width)
    const listId = this.addList()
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
    // Taking both margins off the page width leaves the length of a text line, so the right tab
    // stop stands at its end. A width of 210 with margins of 20 would give 170.
    const edge = this.width - 2 * margin
    const Tabs = [new CTabStop({ Pos: edge, Value: TabKind.Right, Leader: TabLeader.Dot })]
    // `After: 0` keeps the rows close together, and the sum leaves `Spacing` out. The amounts are
    // plain text: 1,200.00 + 85.50 = 1,285.50 has to be kept right by hand.
    this.add({ Tabs, Spacing: new CParagraphSpacing({ After: 0 }) }, ['Rent\t1,200.00'])
    this.add({ Tabs, Spacing: new CParagraphSpacing({ After: 0 }) }, ['Heating and water\t85.50'])
    this.add({ Tabs }, ['Sum\t1,285.50', bold])
    // Both items refer to the same list and level, so the second counts on from the first.
    const NumPr = listRef(listId, 0)
    this.add({ NumPr }, ['The first item of a list, whose second line stands below its text and not below its number.'])
    this.add({ NumPr }, ['The second one.'])
    const line = new CBorder({
      Value: BorderValue.Single,
      Size: 0.35,
      Space: 1,
      Color: new CDocColor({ r: 68, g: 105, b: 149 }),
    })
    // The two boxed paragraphs must keep equal borders and indents, or they fall apart into two
    // boxes. `Between` is the line that separates them inside the shared box.
    const Brd = new CParagraphBorders({ Top: line, Bottom: line, Left: line, Right: line, Between: line })
    const Shd = new CShading({ Value: ShdClear, Fill: new CDocColor({ r: 226, g: 235, b: 245 }) })
    const Ind = new CParagraphIndent({ Left: 3, Right: 3 })
    this.add({ Brd, Shd, Ind }, ['Boxed and shaded: neighbours with the same borders stand in one box.'])
    this.add({ Brd, Shd, Ind }, ['This is the second one of them.'])
    // A Latin word, a number and brackets inside Arabic text make the direction change within one
    // line.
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
}

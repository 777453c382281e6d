/*
 * Builds a sheet with three independent texts: a narrow one with a numbered list, a turned one,
 * and one with a drop cap and a frame. All three share one set of styles, theme and numbering,
 * which has to exist before the list and the containers. The constructor only fills in the
 * paragraphs. Layout is a separate step, and the height of the sheet depends on its result.
 */
import { createDefaultTheme } from '../../../engine/common/drawing/format/default-theme'
import { Matrix2D } from '../../../engine/common/graphics/matrix-2d'
import type { ViewPort } from '../../../engine/common/page/view-port'
import { CBlockContainer } from '../../../engine/word/blocks/block-container'
import { recalculateContainer } from '../../../engine/word/blocks/container-layout'
import type { ContainerOwner, PageFrame } from '../../../engine/word/blocks/container-owner'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { CListDefinition, CListDefinitionProps } from '../../../engine/word/text/numbering/list-definition'
import { CListInstance, CListInstanceProps } from '../../../engine/word/text/numbering/list-instance'
import { CListLevel } from '../../../engine/word/text/numbering/list-level'
import { parseLevelText } from '../../../engine/word/text/numbering/level-text'
import { NumberingFormat } from '../../../engine/word/text/numbering/numbering-format'
import { CNumberingTable } from '../../../engine/word/text/numbering/numbering-table'
import { TextSurroundings } from '../../../engine/word/text/paragraph/text-surroundings'
import { CFramePr, DropCap, FrameAnchor, FrameXAlign } from '../../../engine/word/text/props/frame-props'
import { CParagraphIndent, CParagraphSpacing, LineRule } from '../../../engine/word/text/props/indent-spacing'
import { listRef } from '../../../engine/word/text/props/list-ref'
import { CParagraphProps } from '../../../engine/word/text/props/paragraph-props'
import { allFonts } from '../../../engine/word/text/props/run-fonts'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import '../../../engine/word/text/registrations'
import { addDefaultStyles } from '../../../engine/word/text/styles/default-styles'
import { CStyleCollection } from '../../../engine/word/text/styles/style-collection'
import type { EditedSample } from '../support/container-page'

type Look = ConstructorParameters<typeof CRunProps>[0]
type Formatting = ConstructorParameters<typeof CParagraphProps>[0]

/** Width of the sheet, in mm. */
const sheetWidth = 98
/** Distance between the texts and the edges of the sheet, in mm. */
const margin = 6

/** Three texts: a narrow one with a list, a turned one, and one with a drop cap and a frame. */
export class SampleContainers implements EditedSample {
  readonly width = sheetWidth
  readonly containers: readonly CBlockContainer[]
  readonly surroundings: TextSurroundings
  private readonly listId: string

  /**
   * The order matters: `addList` writes into the numbering of `surroundings`, the containers take
   * `surroundings` from this object, and the list items need `listId`.
   */
  constructor(viewPort: ViewPort) {
    const styles = new CStyleCollection()
    addDefaultStyles(styles)
    this.surroundings = new TextSurroundings({ styles, theme: createDefaultTheme(), numbering: new CNumberingTable() })
    this.listId = this.addList()
    const create = (id: string, frame: PageFrame): CBlockContainer => {
      const { surroundings } = this
      const owner: ContainerOwner = { id, containerKind: 'comment', viewPort, surroundings, onContentChanged() {} }
      return new CBlockContainer(owner, { frame })
    }
    // From 6 to 46 the text is 40 wide, narrow enough to break even short sentences.
    const narrow = create('narrow', { x: margin, y: margin, xLimit: 46, yLimit: 1000 })
    this.fill(narrow, [
      [{}, 'Shopping for the weekend:'],
      [{ NumPr: listRef(this.listId, 0) }, 'bread, and a little butter'],
      [{ NumPr: listRef(this.listId, 0) }, 'apples'],
      [{}, 'A narrow text breaks into many lines.'],
    ])

    // The frame starts at the origin, so the transform alone decides where the text stands on the
    // sheet. `Math.PI / 12` is a turn of 15 degrees.
    const turned = create('turned', { x: 0, y: 0, xLimit: 40, yLimit: 1000 })
    turned.transform = new Matrix2D().rotate(Math.PI / 12).translate(57, 8)
    this.fill(turned, [
      [{}, 'This text is turned, and can be edited all the same.'],
      [{}, 'Second paragraph.'],
    ])

    const framed = create('framed', { x: margin, y: 82, xLimit: sheetWidth - margin, yLimit: 1000 })
    // The capital is a paragraph of its own with a frame, so the next paragraph begins with the
    // rest of the word, "nce". Its exact line height keeps the font size of 40 from setting the
    // height of the line.
    const cap = new CFramePr({ DropCap: DropCap.Drop, Lines: 3, HSpace: 1 })
    // Two paragraphs in a row get this same object. In Word's format, neighbours with equal frame
    // properties form one frame, so different values in one of them would split the box.
    const box = new CFramePr({
      W: 28,
      HAnchor: FrameAnchor.Text,
      VAnchor: FrameAnchor.Text,
      XAlign: FrameXAlign.Right,
      HSpace: 2,
      VSpace: 1,
    })
    this.fill(framed, [
      [
        { FramePr: cap, Spacing: new CParagraphSpacing({ After: 0, LineRule: LineRule.Exact, Line: 13.3 }) },
        'O',
        { FontSize: 40 },
      ],
      [
        {},
        'nce upon a time a letter grew so tall that three lines had to make room for it. They did not mind, and went on below.',
      ],
      [{ FramePr: box }, 'A frame beside the text.', { Italic: true }],
      [{ FramePr: box }, 'It holds two paragraphs.', { Italic: true }],
      [
        {},
        'The text flows around the frame for as long as there is one, and takes the whole width again as soon as it has passed the frame. More words follow, so that this can be seen in the last lines.',
      ],
    ])
    this.containers = [narrow, turned, framed]
  }

  /**
   * The instance refers to its definition by id, and paragraphs refer to the instance, so its id
   * is the one to return. The first line starts at 7 - 6 = 1, which leaves room for the number
   * before the text at 7.
   */
  private addList(): string {
    const ParaPr = new CParagraphProps({ Ind: new CParagraphIndent({ Left: 7, FirstLine: -6 }) })
    const level = new CListLevel({ Format: NumberingFormat.decimal, LvlText: parseLevelText('%1.', 0), ParaPr })
    const definition = new CListDefinition(new CListDefinitionProps({ Levels: [level] }))
    const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
    for (const item of [definition, list]) this.surroundings.numbering?.add(item)
    return list.id
  }

  /**
   * Replaces the whole content of the container. Given properties come after the defaults and win:
   * the capital's font size of 40 replaces 11, and its `Spacing` replaces the default object
   * entirely, so it has to state `After` itself. The paragraph mark gets the same look as the
   * text, so both have the same font size.
   */
  private fill(container: CBlockContainer, texts: readonly (readonly [Formatting, string, Look?])[]): void {
    container.takeOut(0, container.content.length)
    const paragraphs = texts.map(([props, text, look]) => {
      const paragraph = container.createParagraph()
      paragraph.pr = new CParagraphProps({ Spacing: new CParagraphSpacing({ After: 2 }), ...props }).share()
      const runProps = new CRunProps({ RFonts: allFonts('Arial'), FontSize: 11, ...look }).share()
      paragraph.markPr = runProps
      paragraph.fill([createTextRun(text, runProps)])
      return paragraph
    })
    container.putIn(0, paragraphs)
  }

  /**
   * Must run again after a text changes, since `height` reads the bounds that come from here.
   */
  layOut(): void {
    for (const container of this.containers) recalculateContainer(container)
  }

  pageAt(): number {
    return 0
  }

  /**
   * The lowest end of a first column decides, plus the margin: with ends at 60, 45 and 140, the
   * sheet is 146 high. A container without columns counts as 0, so without any layout the height
   * is just the margin of 6.
   */
  get height(): number {
    return Math.max(...this.containers.map(({ columns }) => columns[0]?.bounds.bottom ?? 0)) + margin
  }
}

/** Converts a paragraph of a text document to cells. */
import { externalAddress } from '../../../common/base/links'
import { drawingHtml } from '../../../common/clipboard/drawing-html'
import { createPicture } from '../../../common/drawing/control/commands/drawing-builders'
import { CTransform2D } from '../../../common/drawing/format/transform'
import type { RGBA } from '../../../common/drawing/format/rgba'
import { shapeFields } from '../../../common/drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CPictureShape } from '../../../common/drawing/objects/picture/picture-shape'
import { keepPictureData } from '../../../common/images/user-pictures'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { isTextRun } from '../../../word/text/cursor/content-pos'
import { letterColor } from '../../../word/text/drawing/text-colors'
import { CParagraphDrawing } from '../../../word/text/floating/paragraph-drawing'
import { compiledProps, compiledRunProps, surroundingsOf } from '../../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { readableItemsOf } from '../../../word/text/paragraph/paragraph-content'
import { getMarkerText, textOfItem } from '../../../word/text/paragraph/paragraph-text'
import { Jc } from '../../../word/text/props/paragraph-props'
import { VertAlign } from '../../../word/text/props/run-props'
import type { CTextRun } from '../../../word/text/run/text-run'
import { HorizontalAlign } from '../../format/cell-alignment'
import { RgbColor } from '../../format/cell-colors'
import { CellFont, CellUnderline, CellVertAlign } from '../../format/cell-font'
import { TextRun } from '../../model/cells/cell-access'
import { MaxCellTextLength, textOfRuns } from '../../model/cells/cell-value'

/**
 * Content of one paragraph, ready to be written to a row of cells. `cellsOfParagraph` collects the
 * texts and pictures, and the constructor adds what applies to the paragraph as a whole: marker,
 * link and alignment.
 */
export class ParagraphCells {
  /** Text of each cell. Tabs in the paragraph separate the cells. */
  readonly texts: readonly (readonly TextRun[])[]
  /** Whether the first text begins with the number or bullet of a list. */
  readonly hasMarker: boolean
  /**
   * Copies or newly created pictures, never the drawings of the document itself.
   */
  readonly pictures: readonly GraphicObjectBase[]
  readonly link: string | undefined
  /** Alignment of the texts, or undefined for the default alignment of cells. */
  readonly alignment: HorizontalAlign | undefined

  constructor(paragraph: CParagraph, texts: ParagraphCells['texts'], pictures: ParagraphCells['pictures']) {
    this.pictures = pictures
    const marker = getMarkerText(paragraph)
    this.hasMarker = marker !== ''
    this.texts = this.hasMarker ? withMarker(marker, texts) : texts
    // Only the first hyperlink directly in the paragraph counts, and it applies to the paragraph
    // as a whole. The link stays undefined if `externalAddress` returns no address for it.
    const link = paragraph.content.find(item => item instanceof CHyperlinkContainer)?.address
    this.link = link === undefined ? undefined : externalAddress(link)
    // Sides that `alignments` lacks, such as left in a paragraph from left to right, give
    // undefined.
    const { Jc: side, Bidi } = compiledProps(paragraph).ParaPr
    // Hebrew and Arabic texts are on the right of their cells by default.
    this.alignment = Bidi && side === Jc.Left ? HorizontalAlign.left : alignments.get(side)
  }

  /** Number of rows that the texts take, without the pictures. */
  get rowCount(): number {
    // Needs at least one entry in `texts`, since the maximum of nothing is -Infinity.
    // `cellsOfParagraph` starts with one, and `withMarker` keeps at least one.
    const longest = Math.max(...this.texts.map(runs => textOfRuns(runs).length))
    // A text one character longer than `MaxCellTextLength` takes 2 rows. An empty paragraph still
    // takes 1, unless it has pictures, in which case its texts take 0.
    return Math.max(this.pictures.length > 0 ? 0 : 1, Math.ceil(longest / MaxCellTextLength))
  }
}

/**
 * Walks through the paragraph once and appends to the last entry of `texts`, so a cell can collect
 * runs from several items until a tab opens the next one.
 */
export function cellsOfParagraph(paragraph: CParagraph): ParagraphCells {
  const texts: TextRun[][] = [[]]
  const pictures: GraphicObjectBase[] = []
  for (const item of readableItemsOf(paragraph)) {
    const itemText = textOfItem(item, asInCells)
    // Mathematical formulas become ordinary text.
    const run = isTextRun(item) ? item : undefined
    // Items that are not runs get no font, and a run without text, such as one with only a
    // picture, needs none.
    const font = itemText && run ? runToCellFont(run) : undefined
    // `a`, tab, `b` gives two parts: `a` joins the open cell and `b` begins a new one. A lone tab
    // gives two empty parts, which open a cell but add no run, so cells between tabs can stay
    // empty.
    itemText.split('\t').forEach((text, i) => {
      if (i > 0) texts.push([])
      if (text !== '') texts.at(-1)!.push(new TextRun(text, font))
    })
    for (const element of run?.elements ?? []) {
      const picture = element instanceof CParagraphDrawing ? pictureOf(element) : undefined
      if (picture) pictures.push(picture)
    }
  }
  return new ParagraphCells(paragraph, texts, pictures)
}

/** Puts the marker of a list item before its first text, with the same font. */
function withMarker(marker: string, texts: ParagraphCells['texts']): ParagraphCells['texts'] {
  // The defaults cover a paragraph without text, where the marker alone becomes the text of the
  // first cell, without a font. With the text `Intro`, the marker `1.` gives `1. Intro`. A new run
  // replaces the first one, so the given arrays remain unchanged.
  const [begin = [], ...others] = texts
  const [first, ...runs] = begin
  return [[new TextRun(first ? `${marker} ${first.text}` : marker, first?.font), ...runs], ...others]
}

const alignments: ReadonlyMap<Jc | undefined, HorizontalAlign> = new Map([
  [Jc.Right, HorizontalAlign.right],
  [Jc.Center, HorizontalAlign.center],
])

/**
 * The tab must remain `\t`, because `cellsOfParagraph` splits at it. Line breaks stay within their
 * cell.
 */
const asInCells = { tabText: '\t', lineBreakText: '\n', paragraphSeparator: '', cellSeparator: '', rowSeparator: '' }

const usualFont = 'Arial'
const scripts = {
  [VertAlign.Baseline]: undefined,
  [VertAlign.SuperScript]: CellVertAlign.superscript,
  [VertAlign.SubScript]: CellVertAlign.subscript,
}

/**
 * Uses the compiled properties, so that formatting from styles counts too. Size and colour are set
 * only if known. Every kind of underline becomes a single one, and double strikeout becomes an
 * ordinary one.
 */
function runToCellFont(run: CTextRun): Readonly<CellFont> {
  const props = compiledRunProps(run)
  const color = letterColor(props, surroundingsOf(run.paragraph))
  const font = new CellFont({
    name: props.RFonts.Latin?.Name ?? props.FontFamily?.Name ?? usualFont,
    bold: props.Bold === true,
    italic: props.Italic === true,
    underline: props.Underline ? CellUnderline.single : CellUnderline.none,
    strike: props.Strikeout === true || props.DStrikeout === true,
  })
  if (props.FontSize) font.size = props.FontSize
  if (color) font.color = rgbColor(color)
  const script = scripts[props.VertAlign ?? VertAlign.Baseline]
  if (script !== undefined) font.vertAlign = script
  return font.share()
}

export function rgbColor(color: Readonly<RGBA>): RgbColor {
  return new RgbColor({ rgb: color.number })
}

/** Converts a drawing for a sheet. Everything except pictures and charts is converted to a picture. */
function pictureOf({ graphic, extent }: CParagraphDrawing): GraphicObjectBase | undefined {
  if (!(graphic instanceof GraphicObjectBase)) return undefined
  // Comes before `extX` and `extY` are read, which supply the size wherever `extent` has none.
  graphic.recalculate()
  const { Width: width = graphic.extX, Height: height = graphic.extY } = extent ?? {}
  if (graphic instanceof CPictureShape || graphic.kind === 'chart') {
    const copy = graphic.copy()
    // Rotation and flips are kept, but the offset becomes 0, because the position in the document
    // means nothing in a sheet. The new transform goes to the copy, so the document keeps its
    // drawing as it is.
    const { rot, flipH, flipV } = graphic.props.spPr.xfrm
    shapeFields.xfrm.put(
      copy,
      new CTransform2D({ offX: 0, offY: 0, extX: width, extY: height, rot, flipH, flipV }).share(),
    )
    return copy
  }
  // The picture is the image in the HTML of the drawing. If no data can be kept for it, the
  // drawing is left out.
  const id = keepPictureData(drawingHtml(graphic, extent)?.attributes.get('src') ?? '')
  return id === undefined ? undefined : createPicture(id, width, height)
}

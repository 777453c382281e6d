import { CBlockContainer } from '../../../../word/blocks/block-container'
import { Table } from '../../../../word/tables/table'
import { getBorder, Side } from '../../../../word/tables/cell-edges'
import type { CDocTableCell } from '../../../../word/tables/table-cell'
import { copyTable, originalsInCopy } from '../../../../word/tables/table-content'
import { getCellProps } from '../../../../word/tables/table-formatting'
import { isParagraph } from '../../../../word/text/layout/paragraph-spacing'
import { CNumberingTable } from '../../../../word/text/numbering/numbering-table'
import type { CParagraph } from '../../../../word/text/paragraph/paragraph'
import { TextSurroundings } from '../../../../word/text/paragraph/text-surroundings'
import { CCellBorders } from '../../../../word/text/props/cell-props'
import { CDocColor } from '../../../../word/text/props/doc-color'
import { CBorder, CShading, ShdClear } from '../../../../word/text/props/shading-border-measure'
import { TableLayout } from '../../../../word/text/props/table-props'
import type { CopyOptions } from '../../../../word/text/run/run-copy'
import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { objectRegistry } from '../../../base/object-registry'
import type { ColorContext } from '../../format/colors'
import { CShapeProps } from '../../format/shape-properties'
import { CTransform2D } from '../../format/transform'
import { convertParagraphToShapeText, convertParagraphToWordText } from '../../shape-text/text-conversion'
import { CDrawingProps } from '../drawing-props'
import { CTableFrame } from '../table-frame'

/** Initial width and height of a new table frame, in mm. */
const newFrameSize = 50

interface Conversion {
  /** Whether the copy is for drawings, and not for text documents. */
  readonly presentation: boolean
  convertParagraph(paragraph: CParagraph, content: CDocTableCell['content']): CParagraph
  convertCell?(cell: CDocTableCell, original: CDocTableCell): void
}

/** Copies a table for text documents or for drawings. Cell content other than paragraphs is left out. */
function convertTable(
  table: Table,
  { presentation, convertParagraph, convertCell }: Conversion,
  options?: CopyOptions,
): Table {
  const copy = copyTable(table, options) ?? new Table(undefined, { grid: table.grid })
  const originals = originalsInCopy(table, options)
  copy.presentation = presentation
  runWithoutHistory(() => {
    copy.rows.forEach((row, r) =>
      row.cells.forEach((cell, c) => {
        const { content } = cell
        const original = originals[r]?.[c]
        const source = original?.content.content.filter(isParagraph) ?? []
        content.presentation = presentation
        content.takeOut(0, content.content.length)
        content.putIn(
          0,
          source.length > 0
            ? source.map(paragraph => convertParagraph(paragraph, content))
            : [content.createParagraph()],
        )
        if (original) convertCell?.(cell, original)
      }),
    )
  })
  return copy
}

/** Creates a drawing with a copy of a table from a text document. */
export function wrapTableInFrame(table: Table): CTableFrame {
  const copy = convertTable(table, {
    presentation: true,
    convertParagraph: (paragraph, text) => convertParagraphToShapeText(paragraph, text),
  })
  const pr = copy.pr.copy()
  pr.TableLayout = TableLayout.Fixed
  copy.pr = pr.share()
  copy.isInline = false
  const frame = new CTableFrame()
  const xfrm = new CTransform2D({ offX: 0, offY: 0, extX: newFrameSize, extY: newFrameSize })
  frame.props = new CDrawingProps({ spPr: new CShapeProps({ xfrm }), table: copy, deleted: false }).share()
  frame.adoptTable()
  return frame
}

/**
 * Returns a copy of the table for a text document, or undefined if the frame has no table. The cells have the fills and
 * borders of the table's style, which the document doesn't have. With `isSelectedOnly`, only selected cells are copied.
 */
export function tableCopyForDocument(
  { table, parent }: CTableFrame,
  options: Pick<CopyOptions, 'isSelectedOnly'> = {},
): Table | undefined {
  if (!table) return undefined
  const context = parent?.colorContext ?? {}
  const convertCell = (cell: CDocTableCell, original: CDocTableCell): void => {
    const pr = cell.pr.copy()
    pr.Shd = shadingFromFill(getCellProps(original).Shd, context)
    pr.TableCellBorders = new CCellBorders({
      Top: documentBorder(getBorder(original, Side.Top), context),
      Right: documentBorder(getBorder(original, Side.Right), context),
      Bottom: documentBorder(getBorder(original, Side.Bottom), context),
      Left: documentBorder(getBorder(original, Side.Left), context),
    })
    cell.pr = pr.share()
  }
  const copy = convertTable(
    table,
    { presentation: false, convertParagraph: convertParagraphToWordText, convertCell },
    options,
  )
  copy.isInline = true
  copy.styleId = undefined
  copy.parent = table.parent?.surroundings && documentLike(table.parent.surroundings)
  return copy
}

/**
 * Returns a container for text that isn't in a document yet. The text finds the theme of its slide there, with the
 * colours that it has on paper, which is light. Its alignment is read as in documents, which have lists.
 */
function documentLike({ styles, theme }: TextSurroundings): CBlockContainer {
  return objectRegistry.withoutRegistration(() => {
    const surroundings = new TextSurroundings({ styles, theme, numbering: new CNumberingTable() })
    return new CBlockContainer(
      { id: '', containerKind: 'shape', surroundings, onContentChanged() {} },
      { isEmpty: true },
    )
  })
}

const withoutColor: ReadonlySet<number> = new Set([
  c_oZylFill.FILL_TYPE_GRADIENT,
  c_oZylFill.FILL_TYPE_PATTERN,
  c_oZylFill.FILL_TYPE_PICTURE,
])

/** Returns the shading of a cell for text documents. A solid fill is also stored as a colour. */
function shadingFromFill(
  shading: Readonly<CShading> | undefined,
  context: ColorContext = {},
): Readonly<CShading> | undefined {
  const { Unifill: fill } = shading ?? {}
  if (!fill) return shading
  if (fill.type === c_oZylFill.FILL_TYPE_SOLID) {
    const { R: r, G: g, B: b } = fill.calculate(context).getRGBAColor()
    const Color = new CDocColor({ r: Math.round(r), g: Math.round(g), b: Math.round(b), Auto: false })
    return new CShading({ Value: ShdClear, Color, Unifill: fill, ThemeFill: fill })
  }
  return withoutColor.has(fill.type) ? new CShading({ Value: ShdClear, Unifill: fill, ThemeFill: fill }) : undefined
}

function documentBorder(border: Readonly<CBorder>, context: ColorContext): CBorder {
  const converted = border.copy()
  const { Unifill: fill } = border
  if (!fill) return converted
  const { R: r, G: g, B: b } = fill.calculate(context).getRGBAColor()
  converted.Color = new CDocColor({ r: Math.round(r), g: Math.round(g), b: Math.round(b), Auto: false })
  return converted
}

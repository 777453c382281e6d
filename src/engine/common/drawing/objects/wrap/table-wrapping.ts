import { Table } from '../../../../word/tables/table'
import { copyTable } from '../../../../word/tables/table-content'
import { isParagraph } from '../../../../word/text/layout/paragraph-spacing'
import type { CParagraph } from '../../../../word/text/paragraph/paragraph'
import { CCellBorders } from '../../../../word/text/props/cell-props'
import { CDocColor } from '../../../../word/text/props/doc-color'
import { CBorder, CShading, ShdClear } from '../../../../word/text/props/shading-border-measure'
import { TableLayout } from '../../../../word/text/props/table-props'
import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import type { ColorContext } from '../../format/colors'
import { CShapeProps } from '../../format/shape-properties'
import { CTransform2D } from '../../format/transform'
import { convertParagraphToShapeText, convertParagraphToWordText } from '../../shape-text/text-conversion'
import { CDrawingProps } from '../drawing-props'
import { CTableFrame } from '../table-frame'

/** Initial width and height of a new table frame, in mm. */
const newFrameSize = 50

type ConvertParagraph = (paragraph: CParagraph, cell: Table['rows'][number]['cells'][number]['content']) => CParagraph

/**
 * Copies a table for text documents (`presentation` is false) or for drawings. Cell content other than paragraphs is
 * left out.
 */
function convertTable(table: Table, presentation: boolean, convert: ConvertParagraph): Table {
  const copy = copyTable(table) ?? new Table(undefined, { grid: table.grid })
  copy.presentation = presentation
  runWithoutHistory(() => {
    copy.rows.forEach((row, r) =>
      row.cells.forEach(({ content }, c) => {
        const source = table.rows[r]?.cells[c]?.content.content.filter(isParagraph) ?? []
        content.presentation = presentation
        content.takeOut(0, content.content.length)
        content.putIn(0, source.length > 0 ? source.map(held => convert(held, content)) : [content.createParagraph()])
      }),
    )
  })
  return copy
}

/** Creates a drawing with a copy of a table from a text document. */
export function wrapTableInFrame(table: Table): CTableFrame {
  const copy = convertTable(table, true, (paragraph, text) => convertParagraphToShapeText(paragraph, text))
  const pr = copy.pr.copy()
  pr.TableLayout = TableLayout.Fixed
  copy.pr = pr.share()
  copy.isInline = false
  const frame = new CTableFrame()
  const xfrm = new CTransform2D({ offX: 0, offY: 0, extX: newFrameSize, extY: newFrameSize })
  frame.props = new CDrawingProps({ spPr: new CShapeProps({ xfrm }), table: copy, deleted: false }).share()
  frame.takeTable()
  return frame
}

/** Returns a copy of the table for a text document, or undefined if the frame has no table. */
export function tableCopyForDocument({ table, parent }: CTableFrame): Table | undefined {
  if (!table) return undefined
  const context = parent?.colorContext ?? {}
  const copy = convertTable(table, false, convertParagraphToWordText)
  copy.isInline = true
  for (const cell of copy.rows.flatMap(({ cells }) => cells)) {
    const pr = cell.pr.copy()
    pr.Shd = shadingFromFill(pr.Shd, context)
    const { Top, Right, Bottom, Left } = pr.TableCellBorders
    pr.TableCellBorders = new CCellBorders({
      Top: documentBorder(Top, context),
      Right: documentBorder(Right, context),
      Bottom: documentBorder(Bottom, context),
      Left: documentBorder(Left, context),
    })
    cell.pr = pr.share()
  }
  return copy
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

function documentBorder(border: Readonly<CBorder> | undefined, context: ColorContext): CBorder | undefined {
  const converted = border?.copy()
  const { Unifill: fill } = border ?? {}
  if (!converted || !fill) return converted
  const { R: r, G: g, B: b } = fill.calculate(context).getRGBAColor()
  converted.Color = new CDocColor({ r: Math.round(r), g: Math.round(g), b: Math.round(b), Auto: false })
  return converted
}

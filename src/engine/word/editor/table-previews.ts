import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { Document } from '../document/document'
import { Table } from '../tables/table'
import { rowFields } from '../tables/row-cell-changes'
import { CTableRowHeight, HRule } from '../text/props/shading-border-measure'
import { StyleType } from '../text/styles/style-props'
import type { WordStyle } from '../text/styles/word-style'
import { drawTextPreview } from './text-preview'
import { WordEditor } from './word-editor'

/** How a table looks in a style, for lists to choose from. */
export interface TableStylePreview {
  readonly styleId: string
  readonly name: string
  /** The address of a picture. */
  readonly image: string
}

const [columns, rows] = [5, 5]
/** In mm. */
const [widthMm, heightMm] = [32, 23]
const margin = 1
/** In layout pixels. */
const width = 80

function drawPreview(document: Document, style: WordStyle): TableStylePreview {
  const canvas = drawTextPreview(document, { width, widthMm, heightMm, margin }, container => {
    const grid = Array.from({ length: columns }, () => (widthMm - 2 * margin) / columns)
    const table = new Table(container, { rows, columns, grid })
    table.styleId = style.id
    // Paragraphs of some documents have more space around them than a picture has room for.
    const height = new CTableRowHeight({ Value: (heightMm - 2 * margin) / rows, HRule: HRule.Exact })
    for (const row of table.rows) rowFields.Height.set(row, height)
    return [table]
  })
  return { styleId: style.id, name: style.props.Name ?? '', image: canvas.toDataURL('image/png') }
}

const previewCommands = {
  /** Those that lists show, by their priority. The argument has no meaning: there is one look for all. */
  zyl_getTableStylesPreviews(editor: WordEditor, _isDefault: boolean): readonly TableStylePreview[] {
    const { document } = editor
    const shown = document.styles.items.filter(
      ({ props }) => props.Type === StyleType.Table && !props.Hidden && !props.SemiHidden,
    )
    const sorted = shown.toSorted((a, b) => (a.props.UiPriority ?? 0) - (b.props.UiPriority ?? 0))
    return sorted.map(style => drawPreview(document, style))
  },
}

registerCommands(WordEditor, 'none', previewCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof previewCommands> {}
}

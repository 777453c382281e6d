import { Table } from '../tables/table'
import { rowFields } from '../tables/row-cell-changes'
import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import { CTableRowHeight, HRule } from '../text/props/shading-border-measure'
import { StyleType } from '../text/styles/style-props'
import { drawTextPreview } from './text-preview'

const [columns, rows] = [5, 5]
/** In mm. */
const [widthMm, heightMm] = [32, 23]
const margin = 1
/** In layout pixels. */
const width = 80

function drawPreview(surroundings: TextSurroundings, name: string): string {
  const canvas = drawTextPreview({ surroundings }, { width, widthMm, heightMm, margin }, container => {
    const grid = Array.from({ length: columns }, () => (widthMm - 2 * margin) / columns)
    const table = new Table(container, { rows, columns, grid })
    table.styleId = surroundings.styles.findIdByName(name)
    // Paragraphs of some documents have more space around them than a picture has room for.
    const height = new CTableRowHeight({ Value: (heightMm - 2 * margin) / rows, HRule: HRule.Exact })
    for (const row of table.rows) rowFields.Height.set(row, height)
    return [table]
  })
  return canvas.toDataURL('image/png')
}

/** How a table looks in a style, for lists to choose from. */
export class TableStylePreview {
  readonly name: string
  private readonly surroundings: TextSurroundings
  private drawn: string | undefined

  constructor(name: string, surroundings: TextSurroundings) {
    this.name = name
    this.surroundings = surroundings
  }

  /** The address of a picture, which is drawn when somebody asks for it: many at once would hold up a phone. */
  get image(): string {
    return (this.drawn ??= drawPreview(this.surroundings, this.name))
  }
}

/** The table styles that a document has, by their priority, then those that every one of its kind can have: `names`. */
export function listTableStyles(
  known: TextSurroundings,
  defaults: TextSurroundings,
  defaultNames: readonly string[],
): readonly TableStylePreview[] {
  const sorted = known.styles.items
    .filter(({ props }) => props.Type === StyleType.Table && !props.Hidden && !props.SemiHidden)
    .toSorted((a, b) => (a.props.UiPriority ?? Infinity) - (b.props.UiPriority ?? Infinity) || 0)
  const names = new Set(sorted.flatMap(({ props }) => props.Name ?? []))
  return [
    ...Array.from(names, name => new TableStylePreview(name, known)),
    ...defaultNames.flatMap(name => (names.has(name) ? [] : new TableStylePreview(name, defaults))),
  ]
}

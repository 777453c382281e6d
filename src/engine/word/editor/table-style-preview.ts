import { Table } from '../tables/table'
import type { CTableLook } from '../tables/table-look'
import { rowFields } from '../tables/row-cell-changes'
import type { TextSurroundings } from '../text/paragraph/text-surroundings'
import { CTableRowHeight, HRule } from '../text/props/shading-border-measure'
import { StyleType } from '../text/styles/style-props'
import { drawTextPreview } from './text-preview'

const columns = 5
const rows = 5
const widthMm = 32
const heightMm = 23
/** Space around the table, in mm. */
const margin = 1
/** Width of the picture, in layout pixels. */
const width = 80

function drawPreview(surroundings: TextSurroundings, name: string, look: Readonly<CTableLook>): string {
  const canvas = drawTextPreview({ surroundings }, { width, widthMm, heightMm, margin }, container => {
    const grid = Array.from({ length: columns }, () => (widthMm - 2 * margin) / columns)
    const table = new Table(container, { rows, columns, grid })
    table.look = look
    table.styleId = surroundings.styles.findIdByName(name)
    // The row height is fixed, because some documents have more space around paragraphs than the picture has room for.
    const height = new CTableRowHeight({ Value: (heightMm - 2 * margin) / rows, HRule: HRule.Exact })
    for (const row of table.rows) rowFields.Height.set(row, height)
    return [table]
  })
  return canvas.toDataURL('image/png')
}

/** Preview of a table style, for lists to choose from. */
export class TableStylePreview {
  readonly name: string
  private readonly surroundings: TextSurroundings
  private readonly look: Readonly<CTableLook>
  private drawn: string | undefined

  /** `look` has the parts of the style that new tables show. */
  constructor(name: string, surroundings: TextSurroundings, look: Readonly<CTableLook>) {
    this.name = name
    this.surroundings = surroundings
    this.look = look
  }

  /**
   * Data URL of the picture. It is drawn on first access, because drawing many pictures at once would block a phone.
   */
  get image(): string {
    return (this.drawn ??= drawPreview(this.surroundings, this.name, this.look))
  }
}

/**
 * Returns previews of the visible table styles in `known`, sorted by priority, and then of the styles in `defaultNames`
 * that `known` doesn't have. The latter are drawn with `defaults`. `look` has the parts that new tables show.
 */
export function listTableStyles(
  known: TextSurroundings,
  defaults: TextSurroundings,
  defaultNames: readonly string[],
  look: Readonly<CTableLook>,
): readonly TableStylePreview[] {
  const sorted = known.styles.items
    .filter(({ props }) => props.Type === StyleType.Table && !props.Hidden && !props.SemiHidden)
    .toSorted((a, b) => (a.props.UiPriority ?? Infinity) - (b.props.UiPriority ?? Infinity) || 0)
  const names = new Set(sorted.flatMap(({ props }) => props.Name ?? []))
  return [
    ...Array.from(names, name => new TableStylePreview(name, known, look)),
    ...defaultNames.flatMap(name => (names.has(name) ? [] : new TableStylePreview(name, defaults, look))),
  ]
}

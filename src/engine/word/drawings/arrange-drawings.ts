import { spreadSelection } from '../../common/drawing/control/arranging'
import { outermostOf } from '../../common/drawing/control/command-protocol'
import type { WordDrawingsManager } from './drawings-manager'

/** What selected drawings are spread over. */
export type DistributionTarget = 'selected' | 'page' | 'margins'

/** Puts the same gap between the selected drawings, in the order in which they lie. One step. */
export function distributeDrawings(manager: WordDrawingsManager, axis: 'x' | 'y', target: DistributionTarget): void {
  const [from, to] = axis === 'x' ? (['left', 'right'] as const) : (['top', 'bottom'] as const)
  spreadSelection(manager, axis, ({ start, end, length, drawings }) => {
    const [first, ...others] = drawings
    if (!first || others.length === 0) return undefined
    const { page, text } = manager.layout.pageBoxOf(outermostOf(first).selectionPage)
    const span = target === 'page' ? page : text
    const isAmongThem = target === 'selected' && drawings.length > 2
    const [begin, stop] = isAmongThem ? [start, end] : [span[from], span[to]]
    return { start: begin, gap: (stop - begin - length) / others.length }
  })
}

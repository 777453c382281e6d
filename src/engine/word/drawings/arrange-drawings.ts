import { spreadSelection } from '../../common/drawing/control/commands/arranging'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import type { WordDrawingsManager } from './drawings-manager'

/**
 * Range over which drawings are distributed: from the first to the last selected one, the whole page, or the area
 * between its margins. If only two are selected, `selected` also means the area between the margins.
 */
export type DistributionTarget = 'selected' | 'page' | 'margins'

/** Distributes the selected drawings with equal gaps, keeping their order. Can be undone in one step. */
export function distributeDrawings(manager: WordDrawingsManager, axis: 'x' | 'y', target: DistributionTarget): void {
  const [from, to] = axis === 'x' ? (['left', 'right'] as const) : (['top', 'bottom'] as const)
  spreadSelection(manager, axis, ({ start, end, length, drawings, areSeveral }) => {
    const [first, ...others] = drawings
    if (!first || others.length === 0) return undefined
    const { page, text } = manager.layout.pageBoxOf(outermostOf(first).selectionPage)
    const span = target === 'page' ? page : text
    const isAmongThem = target === 'selected' && areSeveral
    const [begin, stop] = isAmongThem ? [start, end] : [span[from], span[to]]
    return { start: begin, gap: (stop - begin - length) / others.length }
  })
}

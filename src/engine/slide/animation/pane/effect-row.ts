import { translate } from '../../../common/base/translate'
import { objectRegistry } from '../../../common/base/object-registry'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import { numberOf } from '../../model/timing/effect-edits'
import { delayOf, durationOf, repeatOf, startOf, type EffectStart } from '../../model/timing/effect-properties'
import { isMainSequence, triggerOf } from '../../model/timing/sequences'
import type { TimeNode } from '../../model/timing/time-node-props'
import { PresetClass } from '../../model/timing/timing-codes'
import type { CSlideTiming } from '../../model/timing/timing-tree'
import { childrenOf, drawingOfEffect, isEffect, propsOf } from '../../model/timing/tree-walks'
import type { BarHandle, BarTimes } from './effect-bar'

/** An effect as a row of the animation pane. */
export interface EffectRow {
  readonly id: number
  /** "1" for the first click, "0" for effects before it, "T" for effects that start with a press on a drawing. */
  readonly label: string
  /** Whether this is the first row of its click, and so the only one that shows the label. */
  readonly isFirst: boolean
  readonly name: string
  readonly times: BarTimes
  /** Texts of the tooltip: how the effect starts, its class, its preset number, and the name of its drawing. */
  readonly description: readonly [start: string, presetClass: string, effect: string, drawing: string]
}

const starts: Readonly<Record<EffectStart, string>> = {
  onClick: 'On click',
  withPrevious: 'With previous',
  afterPrevious: 'After previous',
}
const classNames = new Map<number, string>([
  [PresetClass.entr, 'Entrance'],
  [PresetClass.emph, 'Emphasis'],
  [PresetClass.exit, 'Exit'],
  [PresetClass.path, 'Motion path'],
])

/** Returns the label of each effect, by the effect's number. */
export function effectLabels(timing: CSlideTiming): ReadonlyMap<number, string> {
  return new Map(rowsOf(timing).map(({ id, label }) => [id, label]))
}

export function rowsOf(timing: CSlideTiming): EffectRow[] {
  return childrenOf(timing.root).flatMap(sequence => {
    const isMain = isMainSequence(sequence)
    if (!isMain && triggerOf(sequence) === undefined) return []
    let clicks = 0
    return childrenOf(sequence).flatMap(click => {
      const [first] = childrenOf(childrenOf(click)[0])
      if (first && startOf(first) === 'onClick') clicks++
      const label = isMain ? String(clicks) : 'T'
      const rows = childrenOf(click).flatMap(group =>
        childrenOf(group)
          .filter(isEffect)
          .map(effect => ({ effect, earliest: delayOf(group) })),
      )
      return rows.map(({ effect, earliest }, index) => rowOf(effect, { earliest, label, isFirst: index === 0 }))
    })
  })
}

/** Returns the name of a drawing, else its text or kind, because drawings made in this editor often have no name. */
function nameOf(drawing: GraphicObjectBase): string {
  const [text] = drawing.getParagraphs?.() ?? []
  return drawing.props.nonVisual.cNvPr.name || (text ? getText(text).trim() : '') || drawing.kind
}

function rowOf(
  effect: TimeNode,
  { earliest, label, isFirst }: { readonly earliest: number } & Pick<EffectRow, 'label' | 'isFirst'>,
): EffectRow {
  const { presetClass, presetID = 0 } = propsOf(effect)
  const drawing = objectRegistry.get(drawingOfEffect(effect)?.spid ?? '')
  const name = drawing instanceof GraphicObjectBase ? nameOf(drawing) : ''
  return {
    id: numberOf(effect),
    label,
    isFirst,
    name,
    times: { earliest, start: earliest + delayOf(effect), length: durationOf(effect), repeat: repeatOf(effect) },
    description: [
      translate(starts[startOf(effect) ?? 'onClick']),
      translate(classNames.get(presetClass ?? -1) ?? ''),
      String(presetID),
      name,
    ],
  }
}

/** Returns the times of a bar that is dragged or under the pointer, else the description of the effect. */
export function getEffectTooltip(
  { description }: EffectRow,
  { start, length }: BarTimes,
  where: { readonly dragged?: BarHandle | undefined; readonly isOnBar?: boolean },
): string | EffectRow['description'] {
  const shown = (text: string, time: number): string => translate(text).replace('${0}', (time / 1000).toFixed(1))
  const { dragged, isOnBar } = where
  if (dragged?.type === 'center' || dragged?.type === 'left') return shown('Start: ${0}s', start)
  if (dragged?.type === 'right') return shown('End: ${0}s', start + length)
  if (dragged) return shown('Loop: ${0}s', length)
  return isOnBar ? `${shown('Start: ${0}s', start)}, ${shown('End: ${0}s', start + length)}` : description
}

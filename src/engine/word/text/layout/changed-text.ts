import { fontsVersion } from '../../../common/libfont/fonts-version'
import { compiledRunProps } from '../paragraph/compiled-props'
import { layoutCombCells } from '../run/comb-cells'
import type { CTextRun } from '../run/text-run'
import { findBreakOpportunities } from './break-opportunities'
import { hideFieldParts, isFieldCharacter } from './field-state'
import { isBefore, type LayoutText, type RunPlace, type TextStretch } from './layout-text'
import type { LayoutMemory } from './recalc-state'
import { measureStretch } from './text-measuring'

/**
 * Measures the text that has changed since the last layout, and marks again where its lines may end. Returns the
 * stretches, with the words around them, in which lines may come out differently.
 */
export function measureChanges(text: LayoutText, memory: LayoutMemory): readonly TextStretch[] {
  const changed = changedStretches(text, memory.text)
  const isInField = memory.startInfo.fields.length > 0
  const mayHideParts = memory.hasFields || isInField || memory.wasInField
  memory.wasInField = isInField
  if (mayHideParts || changed.some(stretch => hasFieldChars(text, stretch))) {
    const hidden = hideFieldParts(text, memory.startInfo)
    memory.hasFields = hidden.hasFields
    changed.push(...hidden.changed)
  }
  for (const run of text.runs) run.changedStart = run.changedEnd = -1
  let stretches = joined(changed)
  // A host that reads files synchronously can deliver fonts while the text is measured.
  for (let attempt = 0; attempt < mostFontArrivals; attempt++) {
    const version = fontsVersion()
    if (memory.fontsVersion !== version) stretches = [{ start: { run: 0, position: 0 }, end: text.end }]
    memory.fontsVersion = version
    stretches = joined(stretches.map(stretch => measureStretch(text, stretch)))
    stretches = joined(stretches.map(stretch => layoutCombs(text, stretch)))
    if (fontsVersion() === version) break
  }
  return joined(stretches.map(stretch => findBreakOpportunities(text, stretch)))
}

/** Largest number of times that text is measured again because fonts have arrived. */
const mostFontArrivals = 10

/**
 * Lays out forms whose characters have cells of their own. Such a form is laid out as a whole if it has changed.
 * Returns the stretch with all of these forms.
 */
function layoutCombs({ runs }: LayoutText, { start, end }: TextStretch): TextStretch {
  let [first, last] = [start, end]
  for (let i = start.run; i <= end.run; i++) {
    const form = runs[i]?.parent?.textForm
    if (!form?.comb) continue
    const isInForm = (index: number): boolean => runs[index]?.parent?.textForm === form
    let [from, to] = [i, i]
    while (isInForm(from - 1)) from--
    while (isInForm(to + 1)) to++
    const members = runs.slice(from, to + 1)
    const lastMember = members.findLast(({ elements }) => elements.length > 0)
    let before = 0
    for (const run of members) before = layoutCombCells(run, form.comb, { before, isLast: run === lastMember })
    if (from < first.run) first = { run: from, position: 0 }
    if (to > last.run) last = { run: to, position: runs[to]!.elements.length }
    i = to
  }
  return { start: first, end: last }
}

function hasFieldChars({ runs }: LayoutText, { start, end }: TextStretch): boolean {
  for (let run = start.run; run <= end.run; run++) {
    const { elements = [] } = runs[run] ?? {}
    const last = run === end.run ? end.position : elements.length
    for (let i = run === start.run ? start.position : 0; i < last; i++) if (isFieldCharacter(elements[i]!)) return true
  }
  return false
}

/**
 * Returns the stretches that runs have recorded as changed, and those where runs were added, removed, moved or
 * formatted.
 */
function changedStretches({ runs }: LayoutText, { runs: before }: LayoutText): TextStretch[] {
  const shorter = Math.min(runs.length, before.length)
  let same = 0
  while (same < shorter && runs[same] === before[same]) same++
  let sameAtEnd = 0
  while (sameAtEnd < shorter - same && runs.at(-1 - sameAtEnd) === before.at(-1 - sameAtEnd)) sameAtEnd++
  const firstSame = runs.length - sameAtEnd

  const stretches: TextStretch[] = []
  runs.forEach((run, index) => {
    const isNew = index >= same && index < firstSame
    const props = compiledRunProps(run)
    const range = isNew || props !== run.measuredProps ? [0, run.elements.length] : [run.changedStart, run.changedEnd]
    run.measuredProps = props
    const [start = -1, end = 0] = range
    if (start >= 0) stretches.push(stretchOf(run, index, start, end))
    // After runs are removed, the text before them meets the text after them.
    if (index === firstSame && runs.length !== before.length) stretches.push(stretchOf(run, index, 0, 0))
  })
  return stretches
}

function stretchOf({ elements }: CTextRun, run: number, start: number, end: number): TextStretch {
  const clamp = (position: number): number => Math.max(0, Math.min(position, elements.length))
  return { start: { run, position: clamp(start) }, end: { run, position: clamp(Math.max(start, end)) } }
}

/** Returns the stretches in text order, with those that touch joined into one. */
function joined(stretches: readonly TextStretch[]): TextStretch[] {
  if (stretches.length < 2) return [...stretches]
  const result: TextStretch[] = []
  const later = (a: RunPlace, b: RunPlace): RunPlace => (isBefore(a, b) ? b : a)
  for (const stretch of stretches.toSorted((a, b) =>
    isBefore(a.start, b.start) ? -1 : isBefore(b.start, a.start) ? 1 : 0,
  )) {
    const last = result.at(-1)
    if (last && !isBefore(last.end, stretch.start)) {
      result[result.length - 1] = { start: last.start, end: later(last.end, stretch.end) }
    } else result.push(stretch)
  }
  return result
}

import { TextFormCharCounter } from '../text/containers/text-form-counter'
import { TextFormMask } from '../text/containers/text-form-mask'
import type { TextPlace } from '../text/cursor/text-walk'
import type { TextForm } from '../text/item-contract'
import { runsOf } from '../text/paragraph/paragraph-content'
import { ReviewType } from '../text/props/review-info'
import { removeItems } from '../text/run/run-content'
import type { CombForm } from '../text/run/comb-cells'
import type { CTextRun } from '../text/run/text-run'
import type { CTextFormProps } from './control-kinds'
import type { CInlineContentControl } from './inline-control'

/** What typing asks of a control that is a form for text; undefined for the others. */
export function textFormOf(control: CInlineContentControl): TextForm | undefined {
  const { textForm } = control.settings
  const mask = TextFormMask.ofFormat(textForm?.format)
  return (
    textForm && {
      maxCharacters: Math.max(textForm.maxCharacters ?? 0, 0),
      isComb: textForm.comb !== undefined,
      // A text that only asks for another one stands as any other.
      comb: control.isPlaceholder() ? undefined : combOf(textForm),
      isMultiLine: textForm.multiLine === true,
      trimToLimit: () => trimToLimit(control),
      ...(mask && { fit: (typed, place) => mask.fit(typed, ...textAround(control, place)) }),
    }
  )
}

/** The text of the control in front of a place, and behind it. */
function textAround(control: CInlineContentControl, { run, position }: TextPlace): readonly [string, string] {
  if (control.isPlaceholder()) return ['', '']
  const runs = [...runsOf(control)]
  const index = runs.indexOf(run)
  const kept = new Set(keptRuns(control))
  const textOf = (codes: readonly number[]): string => String.fromCodePoint(...codes)
  const own = kept.has(run) ? codesOf(run) : []
  const [before, behind] = [runs.slice(0, index), runs.slice(index + 1)].map(held =>
    textOf(held.filter(other => kept.has(other)).flatMap(codesOf)),
  )
  return [`${before}${textOf(own.slice(0, position))}`, `${textOf(own.slice(position))}${behind}`]
}

/** In mm. */
const usualCell = 5

function combOf({ comb, combBorder, maxCharacters = 0 }: Readonly<CTextFormProps>): CombForm | undefined {
  if (!comb) return undefined
  return {
    borderWidth: combBorder?.hasLine ? (combBorder.Size ?? 0) : 0,
    cellWidth: comb.cellWidth ?? usualCell,
    maxCharacters: Math.max(maxCharacters, 0),
    ...(comb.emptyCharacter && { placeholder: comb.emptyCharacter }),
  }
}

/** The characters and spaces of a run. */
export function codesOf({ elements }: CTextRun): readonly number[] {
  return elements.flatMap(({ codePoint }) => codePoint ?? [])
}

/** Text that waits for somebody to accept its removal takes no room. */
const keptRuns = (control: CInlineContentControl): readonly CTextRun[] =>
  [...runsOf(control)].filter(({ reviewType }) => reviewType !== ReviewType.Removed)

/** Cuts what goes beyond the limit at the end. Cursor and selection stay in the text. */
export function trimToLimit(control: CInlineContentControl): void {
  const most = control.settings.textForm?.maxCharacters ?? 0
  if (most <= 0 || control.isPlaceholder()) return
  const runs = keptRuns(control)
  const codes = runs.flatMap(codesOf)
  let excess = codes.length - TextFormCharCounter.cut(codes, most).length
  for (const run of runs.toReversed()) {
    for (let i = run.elements.length - 1; i >= 0 && excess > 0; i--) {
      if (run.elements[i]!.codePoint === undefined) continue
      removeItems(run, i, 1)
      excess--
    }
  }
}

/** How many more characters the form takes, and whether there is a limit at all. */
export function roomInForm(control: CInlineContentControl): number {
  const most = control.settings.textForm?.maxCharacters ?? 0
  if (most <= 0) return Infinity
  if (control.isPlaceholder()) return most
  return Math.max(most - TextFormCharCounter.count(keptRuns(control).flatMap(codesOf)), 0)
}

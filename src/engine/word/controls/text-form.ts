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

/** Returns the rules for typing into a text form, or undefined for other controls. */
export function textFormOf(control: CInlineContentControl): TextForm | undefined {
  const { textForm } = control.settings
  const mask = TextFormMask.ofFormat(textForm?.format)
  return (
    textForm && {
      maxCharacters: Math.max(textForm.maxCharacters ?? 0, 0),
      isComb: textForm.comb !== undefined,
      // A placeholder is shown as normal text, without cells.
      comb: control.isPlaceholder() ? undefined : combOf(textForm),
      isMultiLine: textForm.multiLine === true,
      trimToLimit: () => trimToLimit(control),
      ...(mask && { fit: (typed, place) => mask.fit(typed, ...textAround(control, place)) }),
    }
  )
}

/** Returns the text of a control before and after a place. */
function textAround(control: CInlineContentControl, { run, position }: TextPlace): readonly [string, string] {
  if (control.isPlaceholder()) return ['', '']
  const runs = [...runsOf(control)]
  const index = runs.indexOf(run)
  const countedRuns = new Set(keptRuns(control))
  const textOf = (codes: readonly number[]): string => String.fromCodePoint(...codes)
  const runCodes = countedRuns.has(run) ? codesOf(run) : []
  const [before, behind] = [runs.slice(0, index), runs.slice(index + 1)].map(side =>
    textOf(side.filter(other => countedRuns.has(other)).flatMap(codesOf)),
  )
  return [`${before}${textOf(runCodes.slice(0, position))}`, `${textOf(runCodes.slice(position))}${behind}`]
}

/** Default width of a cell, in mm. */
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

/** Returns the code points of a run. Elements that aren't characters are left out. */
export function codesOf({ elements }: CTextRun): readonly number[] {
  return elements.flatMap(({ codePoint }) => codePoint ?? [])
}

/** Returns the runs of a control whose text counts towards the limit. Runs that are marked as removed don't. */
const keptRuns = (control: CInlineContentControl): readonly CTextRun[] =>
  [...runsOf(control)].filter(({ reviewType }) => reviewType !== ReviewType.Removed)

/** Removes text from the end of a form until it fits the limit. The cursor and the selection stay inside the text. */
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

/** Returns the number of characters that can still be typed into a form, or Infinity if there is no limit. */
export function roomInForm(control: CInlineContentControl): number {
  const most = control.settings.textForm?.maxCharacters ?? 0
  if (most <= 0) return Infinity
  if (control.isPlaceholder()) return most
  return Math.max(most - TextFormCharCounter.count(keptRuns(control).flatMap(codesOf)), 0)
}

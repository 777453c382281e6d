import { mergeIntoOneRun } from '../text/containers/container-editing'
import { TextFormCharCounter } from '../text/containers/text-form-counter'
import { TextFormMask } from '../text/containers/text-form-mask'
import type { TextPlace } from '../text/cursor/text-walk'
import type { TextForm } from '../text/item-contract'
import { runsOf } from '../text/paragraph/paragraph-content'
import { clearRun, addElements, createTextElement } from '../text/run/run-content'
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
  const textOf = (held: readonly CTextRun[]): string => String.fromCodePoint(...held.flatMap(codesOf))
  const own = codesOf(run)
  return [
    textOf(runs.slice(0, index)) + String.fromCodePoint(...own.slice(0, position)),
    String.fromCodePoint(...own.slice(position)) + textOf(runs.slice(index + 1)),
  ]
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

/** Cuts what goes beyond the limit at the end. Cursor and selection stay in the text. */
export function trimToLimit(control: CInlineContentControl): void {
  const most = control.settings.textForm?.maxCharacters ?? 0
  if (most <= 0 || control.isPlaceholder()) return
  const codes = [...runsOf(control)].flatMap(codesOf)
  const kept = TextFormCharCounter.cut(codes, most)
  if (kept.length === codes.length) return
  const run = mergeIntoOneRun(control, 'keepText')
  const { cursor, isSelected, selectionStart, selectionEnd } = run
  clearRun(run)
  addElements(
    run,
    0,
    kept.flatMap(code => createTextElement(code) ?? []),
  )
  run.cursor = Math.min(cursor, kept.length)
  if (isSelected) run.select(selectionStart, selectionEnd)
}

/** How many more characters the form takes, and whether there is a limit at all. */
export function roomInForm(control: CInlineContentControl): number {
  const most = control.settings.textForm?.maxCharacters ?? 0
  if (most <= 0) return Infinity
  if (control.isPlaceholder()) return most
  return Math.max(most - TextFormCharCounter.count([...runsOf(control)].flatMap(codesOf)), 0)
}

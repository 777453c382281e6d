import type { FieldRecord } from '../../common/base/records/records'
import { isTextRun } from '../text/cursor/content-pos'
import { isSelectionEmpty } from '../text/cursor/paragraph-selection'
import { cursorPlace, type TextPlace } from '../text/cursor/text-walk'
import { moveCursorTo } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CRunProps } from '../text/props/run-props'
import { addText, textElements } from '../text/run/run-content'
import { acceptsItems, addAtCursor, removeAtCursor } from '../text/typing/typing'
import { typingRulesOf } from '../text/typing/typing-rules'
import { createEquation } from './equation'
import { slotOf } from './slot/slot-cursor'
import { createMathObject } from './slot/slot-editing'

/** An object or text that `insertMath` inserts into an equation. */
export class CMathInsertItem {
  /** A `MathKind`, or undefined to insert only text. */
  readonly kind: number | undefined
  /** Properties of the object, in the record class of its kind. */
  readonly props: Readonly<FieldRecord> | undefined
  /** Formatting in addition to that of the text at the cursor. */
  readonly runProps: Readonly<CRunProps> | undefined
  /** Text for the base of the object, the numerator of a fraction, or the first cell. */
  readonly text: string

  constructor(
    kind?: number,
    options: {
      readonly props?: Readonly<FieldRecord>
      readonly runProps?: Readonly<CRunProps>
      readonly text?: string
    } = {},
  ) {
    this.kind = kind
    this.props = options.props
    this.runProps = options.runProps
    this.text = options.text ?? ''
  }
}

/** Inserts an item at the cursor: into the equation there, or else into a new one. */
export function insertMath(paragraph: CParagraph, item: CMathInsertItem): void {
  if (!acceptsItems(paragraph)) return
  if (!isSelectionEmpty(paragraph)) removeAtCursor(paragraph, 'forwards')
  const cursor = (): TextPlace | undefined => cursorPlace(paragraph)
  if (!makeRoom(paragraph, cursor())) return
  let place = cursor()
  if (!place) return
  if (!slotOf(place.run)) {
    const equation = createEquation()
    for (const run of runsOf(equation)) run.pr = looksLike(run.pr, place.run.pr)
    addAtCursor(paragraph, equation)
    place = cursor()
  }
  if (!place || !slotOf(place.run)) return
  if (item.kind === undefined) {
    addText(place.run, item.text, place.position)
    return
  }
  const runProps = place.run.pr.copy().merge(item.runProps?.copy() ?? new CRunProps())
  const object = createMathObject(place, item.kind, { props: item.props, runProps: runProps.share() })
  const { arguments: slots = [], mainArgument } = object ?? {}
  const [base] = mainArgument ? runsOf(mainArgument) : []
  if (base) addText(base, item.text)
  const next = (slots.find(slot => slot.isEmpty()) ?? slots.at(-1))?.content.find(isTextRun)
  if (next) moveCursorTo(paragraph, { run: next, position: next.elements.length })
}

/** Removes the placeholder of a content control at the place. Returns false if no equation can be inserted there. */
function makeRoom(paragraph: CParagraph, place: TextPlace | undefined): boolean {
  const rules = place && typingRulesOf(place.run)
  if (place?.run.parent?.textForm || rules?.accept(textElements('x')).length === 0) return false
  if (rules?.isPlaceholder()) rules.beforeInput(paragraph)
  return true
}

/** Returns the formatting of a new equation, with the size and the colour of the surrounding text. */
function looksLike(runProps: Readonly<CRunProps>, { FontSize, Color, Unifill, TextFill }: Readonly<CRunProps>) {
  return runProps.copy().merge(new CRunProps({ FontSize, Color, Unifill, TextFill })).share()
}

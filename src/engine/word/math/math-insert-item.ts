import type { FieldRecord } from '../../common/base/records/records'
import { isTextRun } from '../text/cursor/content-pos'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../text/cursor/text-walk'
import { moveCursorTo } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CRunProps } from '../text/props/run-props'
import { addText, textElements } from '../text/run/run-content'
import { addAtCursor, removeAtCursor } from '../text/typing/typing'
import { typingRulesOf } from '../text/typing/typing-rules'
import { createEquation } from './equation'
import { slotOf } from './slot/slot-cursor'
import { createMathObject } from './slot/slot-editing'

/** What is to come into an equation: see `insertMath`. */
export class CMathInsertItem {
  /** A `MathKind`. Without one, the text stands alone. */
  readonly kind: number | undefined
  /** Of the record that the kind has. */
  readonly props: Readonly<FieldRecord> | undefined
  /** On top of what the text at the cursor has. */
  readonly runProps: Readonly<CRunProps> | undefined
  /** Fills the base of the object, the numerator of a fraction, or the first cell. */
  readonly text: string

  constructor(
    kind?: number,
    given: {
      readonly props?: Readonly<FieldRecord>
      readonly runProps?: Readonly<CRunProps>
      readonly text?: string
    } = {},
  ) {
    this.kind = kind
    this.props = given.props
    this.runProps = given.runProps
    this.text = given.text ?? ''
  }
}

/** Puts an object where the cursor stands: into the equation there, or else into a new one. */
export function insertMath(paragraph: CParagraph, item: CMathInsertItem): void {
  if (paragraph.selection.isUsed) removeAtCursor(paragraph, 'forwards')
  const cursor = (): TextPlace | undefined => placeAt(paragraph, getContentPos(paragraph))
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

/** In a content control, what only asks for a text goes. False where nothing can be typed. */
function makeRoom(paragraph: CParagraph, place: TextPlace | undefined): boolean {
  const rules = place && typingRulesOf(place.run)
  if (place?.run.parent?.textForm || rules?.accept(textElements('x')).length === 0) return false
  if (rules?.isPlaceholder()) rules.beforeInput(paragraph)
  return true
}

/** A new equation has the size and the colour of the text around it. */
function looksLike(own: Readonly<CRunProps>, { FontSize, Color, Unifill, TextFill }: Readonly<CRunProps>) {
  return own.copy().merge(new CRunProps({ FontSize, Color, Unifill, TextFill })).share()
}

import { cursorPlace, type TextPlace } from '../../text/cursor/text-walk'
import { moveCursorTo } from '../../text/paragraph/content-correction'
import { addText, removeItems } from '../../text/run/run-content'
import { prepareRunForInput } from '../../text/typing/typing-run'
import { MathKind } from '../math-kinds'
import { besideObject, objectAround, slotOf } from '../slot/slot-cursor'
import type { CMathSlot } from '../slot/math-slot'
import { textOfMathElement } from '../text/math-elements'
import { endsOperand, findPartners } from './bracket-partners'
import { bracketsBefore } from './expression-start'
import { tokenKindOf } from './token-kinds'

/** Objects that are built up before their last argument is typed, and whose end isn't visible. */
const openEnded: ReadonlySet<number> = new Set([MathKind.Function, MathKind.NaryOperator])

/**
 * Returns the place to which a typed closing bracket belongs if its opening one is before the function or large
 * operator whose argument it ends, as in "(sin x)". Returns undefined for any other character.
 */
export function placeOfOuterBracket(slot: CMathSlot, { run, position }: TextPlace): TextPlace | undefined {
  const element = run.elements[position]
  const text = (element && textOfMathElement(element)) ?? ''
  const kind = tokenKindOf(text)
  if ((kind !== 'close' && kind !== 'bar') || !objectAround(slot)) return undefined
  const { tokens, partners } = bracketsBefore(slot, { run, position: position + 1 })
  const isLast =
    position === run.elements.length - 1 && slot.content.slice(slot.content.indexOf(run) + 1).every(isEmpty)
  if (!isLast || partners.at(-1)! >= 0 || (kind === 'bar' && !endsOperand(tokens.at(-2)?.kind))) return undefined
  for (let inner = slot; ;) {
    const object = objectAround(inner)
    const place = object && besideObject(object, 1)
    const outer = object && slotOf(object)
    if (!place || !outer || !openEnded.has(object.kind) || object.arguments.at(-1) !== inner) return undefined
    const before = bracketsBefore(outer, place).tokens
    if (findPartners([...before, { text, kind }]).at(-1)! >= 0) return place
    inner = outer
  }
}

const isEmpty = (item: CMathSlot['content'][number]): boolean => item.isEmpty()

/**
 * Moves a typed character, and the cursor after it, to another place. Returns the place that the character has then.
 */
export function moveTyped({ run, position }: TextPlace, to: TextPlace): TextPlace {
  const { paragraph } = run
  const cursor = paragraph && cursorPlace(paragraph)
  const text = textOfMathElement(run.elements[position]!) ?? ''
  to.run.cursor = to.position
  const target = prepareRunForInput(to.run) ?? to.run
  const start = target.cursor
  const end = addText(target, text, start)
  removeItems(run, position, 1)
  if (paragraph && cursor?.run === run && cursor.position > position)
    moveCursorTo(paragraph, { run: target, position: end })
  return { run: target, position: start }
}

import { editingArea } from '../utils/editing-area'

const menusAndQuestions = '.pop-menu, .actions-modal, .dialog'
const visibleShade = '.backdrop-in'

/** Time in ms that users need to see what has opened and to react to it. */
const NOTICING_TIME = 300
/** Largest distance in pixels between the two taps of a double tap. */
const DOUBLE_TAP_REACH = 30

/**
 * Ignores taps on a menu, a list or a question that were meant for what was there before it opened: the end of the press
 * that has opened it, and the second tap of a double tap. Must be called before anything can open.
 *
 * The same is true of panels that open when the user touches the document, such as the list of a cell. It isn't true of
 * those with a button in the toolbar, because they have the button that closes them at the same place.
 */
export function ignoreEarlyTaps(): void {
  let opened: { readonly element: Element; readonly time: number } | undefined
  let press: PointerEvent | undefined
  let pressBefore: PointerEvent | undefined
  /** Whether the last press has not led to a click yet. Screen readers can click without a press. */
  let isPressOpen = false

  addEventListener('modal:open', ({ target, timeStamp }) => {
    if (!(target instanceof Element)) return
    const isFromDocument = press?.target instanceof Node && editingArea()?.contains(press.target)
    const isGuarded = isFromDocument === true || target.matches(menusAndQuestions)
    opened = isGuarded ? { element: target, time: timeStamp } : undefined
  })
  addEventListener(
    'pointerdown',
    event => {
      pressBefore = press
      press = event
      isPressOpen = true
    },
    true,
  )
  addEventListener(
    'click',
    event => {
      const { target, isTrusted, detail } = event
      // Keys and scripts click without a press.
      if (!isTrusted || detail === 0 || !isPressOpen) return
      isPressOpen = false
      const isHit = target instanceof Element && (opened?.element.contains(target) || target.matches(visibleShade))
      if (!opened || !press || !isHit) return
      const delay = press.timeStamp - opened.time
      const isDoubleTap =
        delay < NOTICING_TIME && pressBefore !== undefined && distance(press, pressBefore) < DOUBLE_TAP_REACH
      if (delay >= 0 && !isDoubleTap) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
}

function distance(one: PointerEvent, other: PointerEvent): number {
  return Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY)
}

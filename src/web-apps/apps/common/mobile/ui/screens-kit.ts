/** UI kit with the components that panels and dialogs use. It is loaded by `kit.ts`. */

import Framework7 from 'framework7/lite'
import Actions from 'framework7/components/actions'
import ColorPicker from 'framework7/components/color-picker'
import Dialog from 'framework7/components/dialog'
import Popover from 'framework7/components/popover'
import Popup from 'framework7/components/popup'
import Sheet from 'framework7/components/sheet'
import { lazy } from '../../../../../engine/common/base/lazy'

Framework7.use([Actions, ColorPicker, Dialog, Popover, Popup, Sheet])

class ColorlessKit extends Framework7 {
  /**
   * Does nothing. Otherwise the UI kit would calculate dozens of palettes at every start, although the style sheet
   * defines the application's colours.
   */
  setColors(): void {}
}

/**
 * Marks clicks by scripts so that the UI kit allows them. While a finger is on the page, the kit stops clicks on
 * anything else, including those with which the page opens a file chooser after a tap.
 */
function letScriptsClick(event: MouseEvent): void {
  if (!event.isTrusted) Object.defineProperty(event, 'detail', { value: 'f7Overswipe' })
}

/**
 * Keeps the movement of a finger in a list or a question from the UI kit, which would click the button where the finger
 * is lifted. Instead, the list scrolls.
 */
function letListsScroll(event: TouchEvent): void {
  if (!(event.target instanceof Element && event.target.closest('.actions-modal, .dialog'))) return
  event.stopPropagation()
  // The touched button is no longer highlighted.
  forgetTouch()
}

/** Tells the UI kit that no click follows a touch. Otherwise, it would stop the next click on anything else. */
function forgetTouch(): void {
  document.dispatchEvent(new Event('touchcancel'))
}

/**
 * Starts the UI kit and returns it. Everything that opens over the page becomes a child of the application's element.
 */
export const screensKit = lazy((): Framework7 => {
  // The kit's own queue forgets a waiting dialog that is closed, and its caller would wait forever.
  const options = { el: '#app', theme: 'ios', modal: { queueDialogs: false } }
  const started = new ColorlessKit(options)
  addEventListener('click', letScriptsClick, true)
  started.el.addEventListener('touchmove', letListsScroll, { passive: true })
  // After a tap in a document that has the keyboard, there is no click.
  document.addEventListener('touchend', event => event.defaultPrevented && forgetTouch())
  // Panels that are moving out of sight ignore touches and keys, and are hidden from screen readers.
  for (const event of ['modal:open', 'modal:close']) {
    started.el.addEventListener(event, ({ target }) => {
      if (target instanceof HTMLElement) target.inert = event === 'modal:close'
    })
  }
  return started
})

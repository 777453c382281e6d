/** The screens kit, as far as these screens use it. `kit.ts` fetches it. */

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
  /** The kit would work out dozens of palettes at every start; the style sheet has the application's colours. */
  setColors(): void {}
}

/**
 * While a finger is on the page, the kit stops clicks on anything else, and with them the choosers for files that the page opens
 * in its answer to a tap. This is how the kit marks those that it lets through.
 */
function letScriptsClick(event: MouseEvent): void {
  if (!event.isTrusted) Object.defineProperty(event, 'detail', { value: 'f7Overswipe' })
}

/** Whatever opens over the page becomes a child of the application's element. */
export const screensKit = lazy((): Framework7 => {
  // The kit's own queue forgets a waiting dialog that is closed, and whoever waits for its answer.
  const options = { el: '#app', theme: 'ios', modal: { queueDialogs: false } }
  const started = new ColorlessKit(options)
  addEventListener('click', letScriptsClick, true)
  // What is moving out of sight takes no touch or key any more, and says nothing.
  for (const event of ['modal:open', 'modal:close']) {
    started.el.addEventListener(event, ({ target }) => {
      if (target instanceof HTMLElement) target.inert = event === 'modal:close'
    })
  }
  return started
})

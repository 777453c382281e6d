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

/** Whatever opens over the page becomes a child of the application's element. */
export const screensKit = lazy((): Framework7 => {
  // The kit's own queue forgets a waiting dialog that is closed, and whoever waits for its answer.
  const options = { el: '#app', theme: 'ios', modal: { queueDialogs: false } }
  const started = new ColorlessKit(options)
  // What is moving out of sight takes no touch or key any more, and says nothing.
  for (const event of ['modal:open', 'modal:close']) {
    started.el.addEventListener(event, ({ target }) => {
      if (target instanceof HTMLElement) target.inert = event === 'modal:close'
    })
  }
  return started
})

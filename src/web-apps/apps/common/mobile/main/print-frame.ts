import { externalAddress } from '../../../../../engine/common/base/links'

const FRAME_ID = 'id-print-frame'

/**
 * Prints the file at the address from a frame that nobody sees. The address stands before the frame is added: web views
 * report the empty page as loaded, too, and would print that.
 */
export function printFile(address: string): void {
  document.getElementById(FRAME_ID)?.remove()
  if (!isPrintable(address)) return
  const frame = document.createElement('iframe')
  frame.id = FRAME_ID
  frame.style.cssText = 'position: fixed; right: 0; bottom: 0; display: none; visibility: hidden'
  frame.addEventListener('load', () => {
    frame.contentWindow?.focus()
    frame.contentWindow?.print()
    frame.contentWindow?.blur()
    window.focus()
  })
  frame.src = address
  document.body.append(frame)
}

function isPrintable(address: string): boolean {
  return address.startsWith('blob:') || /^https?:/.test(externalAddress(address) ?? '')
}

import { externalAddress } from '../../../../../engine/common/base/links'

const FRAME_ID = 'id-print-frame'

/**
 * Prints the file at the address from an invisible frame. The address is set before the frame is added, because web
 * views also report the initial empty page as loaded and would print it.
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

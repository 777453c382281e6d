/** Whether the web view keeps fractions of font sizes. Some web views round them to whole pixels. */
export function detectFractionalFontSize(document: Document): boolean {
  const probe = document.createElement('span')
  // 8 pt are 10.67 pixels.
  probe.style.fontSize = '8pt'
  document.body.append(probe)
  const size = document.defaultView?.getComputedStyle(probe).fontSize ?? ''
  probe.remove()
  return !/^\d+px$/.test(size)
}

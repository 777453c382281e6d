/**
 * A place out of sight from which a web view copies by itself, as it would any text of a page. It serves those that bring no copy event
 * while nothing is selected.
 */
const pasteElementId = 'zyl_pasteBin'

function getPasteElement(): HTMLElement {
  const known = document.getElementById(pasteElementId)
  if (known) return known
  const element = document.createElement('div')
  element.id = pasteElementId
  element.className = 'sdk-element'
  element.contentEditable = 'true'
  Object.assign(element.style, {
    ...{ position: 'fixed', left: '0px', top: '-100px', width: '10000px', height: '100px', overflow: 'hidden' },
    ...{ zIndex: '-1000', fontFamily: 'hollowmereDefaultFont', fontSize: '11pt', color: 'black', userSelect: 'text' },
  })
  element.style.setProperty('-webkit-user-select', 'text')
  document.body.append(element)
  return element
}

/** A single element would go without its own formatting, and so without the payload that it carries: it is wrapped. */
function selectPasteElementContent(): void {
  const element = getPasteElement()
  const [only, ...others] = element.childNodes
  if (only && others.length === 0) {
    const wrapper = document.createElement('b')
    Object.assign(wrapper.style, { fontWeight: 'normal', backgroundColor: 'transparent', color: 'transparent' })
    element.append(wrapper)
    wrapper.append(only)
  }
  const range = document.createRange()
  range.selectNodeContents(element)
  const selection = getSelection()
  selection?.removeAllRanges()
  selection?.addRange(range)
}

/** Makes the page ready, and answers how it becomes what it was. */
function beginPasteElementCopy(): () => void {
  const element = getPasteElement()
  const { style } = document.body
  const { overflow, backgroundColor, userSelect } = style
  const focused = document.activeElement
  Object.assign(style, { overflow: 'hidden', backgroundColor: 'transparent', userSelect: 'text' })
  element.style.display = 'block'
  element.replaceChildren()
  return () => {
    element.replaceChildren()
    element.style.display = 'none'
    Object.assign(style, { overflow, backgroundColor, userSelect })
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true })
  }
}

/** The HTML is what a copy has written, never what was pasted. False when the web view refuses. */
export function copyThroughElement(html: string): boolean {
  const end = beginPasteElementCopy()
  try {
    getPasteElement().append(...new DOMParser().parseFromString(html, 'text/html').body.childNodes)
    selectPasteElementContent()
    return document.execCommand('copy')
  } finally {
    end()
  }
}

/**
 * Id of an invisible element from which a web view copies by itself, like any text of a page. It is needed for web
 * views that send no copy event while nothing is selected.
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
    position: 'fixed',
    left: '0px',
    top: '-100px',
    width: '10000px',
    height: '100px',
    overflow: 'hidden',
    zIndex: '-1000',
    fontFamily: 'hollowmereDefaultFont',
    fontSize: '11pt',
    color: 'black',
    userSelect: 'text',
  })
  element.style.setProperty('-webkit-user-select', 'text')
  document.body.append(element)
  return element
}

/**
 * Selects the content of the element. A single child is wrapped, because it would be copied without its own formatting,
 * and so without the payload that it carries.
 */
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

/** Prepares the page for copying, and returns a function that restores it. */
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

/**
 * Copies HTML through the invisible element. The HTML must come from a copy of this editor, never from a paste. Returns
 * false if the web view refuses.
 */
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

/** The elements of the page that shows a text document, with the names by which the app's side and style sheets find them. */
export interface PageElements {
  readonly main: HTMLElement
  /** Shows the pages, between the rulers. */
  readonly view: HTMLElement
  readonly viewer: HTMLElement
  readonly overlay: HTMLCanvasElement
  /** Above everything in the view: takes the fingers. */
  readonly touchArea: HTMLElement
}

const whole = 'position:absolute;left:0;top:0'

export function createPageElements(place: HTMLElement): PageElements {
  const add = <Tag extends 'div' | 'canvas'>(parent: HTMLElement, tag: Tag, id: string, style: string) => {
    const element = place.ownerDocument.createElement(tag)
    element.id = id
    element.style.cssText = style
    parent.append(element)
    return element
  }
  // Nothing in it can be scrolled by the web view, which looks for the caret.
  const main = add(place, 'div', 'id_main', 'position:absolute;inset:0;overflow:clip')
  const view = add(main, 'div', 'id_main_view', 'position:absolute;inset:0;overflow:clip')
  return {
    main,
    view,
    viewer: add(view, 'div', 'id_viewer', 'position:absolute;inset:0;overflow:clip'),
    overlay: add(view, 'canvas', 'id_viewer_overlay', `${whole};pointer-events:none`),
    touchArea: add(view, 'div', 'word_mobile_element', 'position:absolute;inset:0'),
  }
}

/** Elements of the page that shows a text document. The app and the style sheets find them by their identifiers. */
export interface PageElements {
  readonly main: HTMLElement
  /** Area between the rulers, which shows the pages. */
  readonly view: HTMLElement
  readonly viewer: HTMLElement
  readonly overlay: HTMLCanvasElement
  /** Receives touches, and is above everything else in the view. */
  readonly touchArea: HTMLElement
}

const whole = 'position:absolute;left:0;top:0'

export function createPageElements(host: HTMLElement): PageElements {
  const add = <Tag extends 'div' | 'canvas'>(parent: HTMLElement, tag: Tag, id: string, style: string) => {
    const element = host.ownerDocument.createElement(tag)
    element.id = id
    element.style.cssText = style
    parent.append(element)
    return element
  }
  // With "clip", the web view can't scroll the contents when it looks for the caret.
  const main = add(host, 'div', 'id_main', 'position:absolute;inset:0;overflow:clip')
  const view = add(main, 'div', 'id_main_view', 'position:absolute;inset:0;overflow:clip')
  return {
    main,
    view,
    viewer: add(view, 'div', 'id_viewer', 'position:absolute;inset:0;overflow:clip'),
    overlay: add(view, 'canvas', 'id_viewer_overlay', `${whole};pointer-events:none`),
    touchArea: add(view, 'div', 'word_mobile_element', 'position:absolute;inset:0'),
  }
}

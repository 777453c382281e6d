/** Attribute of text that shows an equation: the equation in the linear format. Web pages have no attribute of this name. */
export const equationAttribute = 'data-zyl-equation'

/** HTML element of copied content. All text and attributes in it are escaped. */
export class CopyHtmlElement {
  readonly name: string
  readonly attributes = new Map<string, string>()
  readonly children: (CopyHtmlElement | string)[] = []

  constructor(name: string, attributes: Readonly<Record<string, string | undefined>> = {}) {
    this.name = name
    for (const [key, value] of Object.entries(attributes)) if (value) this.attributes.set(key, value)
  }

  append<Child extends CopyHtmlElement | string>(child: Child): Child {
    this.children.push(child)
    return child
  }

  /** HTML of everything inside the element. */
  get innerHtml(): string {
    return this.children.map(child => (typeof child === 'string' ? escapeHtml(child) : child.html)).join('')
  }

  get html(): string {
    const start = [this.name, ...Array.from(this.attributes, ([key, value]) => `${key}="${escapeHtml(value)}"`)].join(
      ' ',
    )
    return emptyElements.has(this.name) ? `<${start}>` : `<${start}>${this.innerHtml}</${this.name}>`
  }
}

const emptyElements: ReadonlySet<string> = new Set(['br', 'img', 'col'])

const entities: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  '\u00a0': '&nbsp;',
}

export function escapeHtml(text: string): string {
  return /[&<>"\u00a0]/.test(text) ? text.replace(/[&<>"\u00a0]/g, sign => entities[sign]!) : text
}

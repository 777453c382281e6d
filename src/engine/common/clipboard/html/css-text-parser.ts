export interface CssRule {
  /** Selector as written. Can be an at-rule, such as "@list l0:level1". */
  readonly selector: string
  /** Values by property name. The names are in lower case. */
  readonly declarations: ReadonlyMap<string, string>
}

/** Parser for the text of a `style` element. */
export class CssTextParser {
  private readonly text: string

  constructor(text: string) {
    this.text = text
  }

  parse(): readonly CssRule[] {
    const rules: CssRule[] = []
    let selector = ''
    let name = ''
    let value = ''
    let declarations: Map<string, string> | undefined
    let isInValue = false
    let quote = ''
    const endDeclaration = (): void => {
      if (name.trim() !== '' && value.trim() !== '') declarations?.set(name.trim().toLowerCase(), value.trim())
      name = value = ''
      isInValue = false
    }
    const text = this.text.replace(/<!--|-->|\/\*[^]*?(?:\*\/|$)/g, '')
    for (const sign of text) {
      if (sign === '\n' || sign === '\t' || sign === '\r') continue
      if (declarations === undefined) {
        if (sign === '{') declarations = new Map()
        else selector += sign
        continue
      }
      if (quote !== '') {
        value += sign
        if (sign === quote) quote = ''
      } else if (sign === '}') {
        endDeclaration()
        rules.push({ selector: selector.trim(), declarations })
        selector = ''
        declarations = undefined
      } else if (sign === ';') {
        endDeclaration()
      } else if (sign === ':' && !isInValue) {
        isInValue = true
      } else if (isInValue) {
        value += sign
        if (sign === '"' || sign === "'") quote = sign
      } else {
        name += sign
      }
    }
    return rules
  }
}

/** Parses the text of a `style` attribute. */
export function parseDeclarations(text: string): ReadonlyMap<string, string> {
  return new CssTextParser(`x{${text}}`).parse()[0]?.declarations ?? new Map()
}

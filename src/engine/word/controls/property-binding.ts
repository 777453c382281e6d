import type { Document } from '../document/document'
import { appProperties } from '../document/document-settings'
import { boundControls } from './bound-controls'
import { hasNewText, setTextIn, textIn } from './bound-text'
import type { CDataBinding } from './control-kinds'
import type { ControlWithSettings } from './control-settings'

// Ids by which controls in files refer to the properties of the document instead of its other XML data.
const coreStore = '{6C3C8BC8-F283-45AE-878A-BAB7291924A1}'
const appStore = '{6668398D-A668-4E3E-A5EB-62B293D839F1}'

const coreNames = ['title', 'subject', 'creator', 'keywords', 'description', 'category', 'contentStatus'] as const
const appNames = ['Company', 'Manager'] as const
type PropertyName = (typeof coreNames)[number] | (typeof appNames)[number]

/** Returns the document property that a control shows, such as the title on a cover page. */
export function boundProperty({ storeItemId = '', path = '' }: Readonly<CDataBinding>): PropertyName | undefined {
  const store = storeItemId.toUpperCase()
  const names = store === coreStore ? coreNames : store === appStore ? appNames : undefined
  if (!names) return undefined
  const [, last] = /\/(?:[\w.-]+:)?(\w+)(?:\[1\])?$/.exec(path) ?? []
  return names.find(name => name === last)
}

const isOfApp = (name: PropertyName): name is (typeof appNames)[number] => appNames.some(known => known === name)

/**
 * Keeps document properties equal to the controls that show them. Other programs show the properties without looking at
 * the controls.
 */
export class PropertyBinding {
  private readonly document: Document
  /** Text of each control after the last step. */
  private readonly texts = new WeakMap<ControlWithSettings, string>()
  /** Values of the properties after the last step. */
  private values: ReadonlyMap<PropertyName, string> = new Map()

  constructor(document: Document) {
    this.document = document
  }

  private get bound(): readonly (readonly [ControlWithSettings, PropertyName])[] {
    return boundControls(this.document).flatMap(control => {
      const name = control.settings.binding && boundProperty(control.settings.binding)
      return name ? [[control, name] as const] : []
    })
  }

  /**
   * Remembers the current texts and properties, which match. Called after the document has been read and after each
   * step.
   */
  begin(): void {
    const { bound } = this
    for (const [control] of bound) this.texts.set(control, textIn(control) ?? '')
    this.values = new Map(bound.map(([, name]) => [name, this.valueOf(name)]))
  }

  /**
   * Writes changed texts of controls into their properties, and shows changed properties in all of their controls. Has
   * to be called before an undo step ends.
   */
  followChanges(): void {
    const { bound, texts } = this
    for (const [control, name] of bound) {
      // Undo restores both the text and the property, and leaves nothing to lay out.
      if (!hasNewText(control)) continue
      const [before, now] = [texts.get(control), textIn(control)]
      // The text of a new control, such as a copy, is only used if the property is empty.
      const isGiven = before === undefined ? this.valueOf(name) === '' : now !== before
      if (now !== undefined && isGiven) this.setValue(name, now)
    }
    for (const [control, name] of bound) {
      const value = this.valueOf(name)
      if (value !== this.values.get(name) || !texts.has(control)) setTextIn(control, value)
    }
    if (bound.length > 0) this.begin()
  }

  private valueOf(name: PropertyName): string {
    const { coreProps, appProps } = this.document
    return (isOfApp(name) ? appProps[name] : coreProps.props[name]) ?? ''
  }

  private setValue(name: PropertyName, value: string): void {
    if (value === this.valueOf(name)) return
    const { document } = this
    if (isOfApp(name)) {
      const next = document.appProps.copy()
      next[name] = value
      appProperties.set(document, next)
    } else {
      const next = document.coreProps.props.copy()
      next[name] = value
      document.coreProps.setProps(next)
    }
  }
}

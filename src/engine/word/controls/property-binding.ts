import type { Document } from '../document/document'
import { appProperties } from '../document/document-settings'
import { boundControls } from './bound-controls'
import { hasNewText, setTextIn, textIn } from './bound-text'
import type { CDataBinding } from './control-kinds'
import type { ControlWithSettings } from './control-settings'

// Files have the properties of the document as a whole among their XML data, under these names.
const coreStore = '{6C3C8BC8-F283-45AE-878A-BAB7291924A1}'
const appStore = '{6668398D-A668-4E3E-A5EB-62B293D839F1}'

const coreNames = ['title', 'subject', 'creator', 'keywords', 'description', 'category', 'contentStatus'] as const
const appNames = ['Company', 'Manager'] as const
type PropertyName = (typeof coreNames)[number] | (typeof appNames)[number]

/** The property that a control shows, such as the title on a cover page. */
export function boundProperty({ storeItemId = '', path = '' }: Readonly<CDataBinding>): PropertyName | undefined {
  const store = storeItemId.toUpperCase()
  const names = store === coreStore ? coreNames : store === appStore ? appNames : undefined
  if (!names) return undefined
  const [, last] = /\/(?:[\w.-]+:)?(\w+)(?:\[1\])?$/.exec(path) ?? []
  return names.find(name => name === last)
}

const isOfApp = (name: PropertyName): name is (typeof appNames)[number] => appNames.some(known => known === name)

/** Other programs show the properties, whatever stands in the controls: both always say the same. */
export class PropertyBinding {
  private readonly document: Document
  /** What the controls said after the last step. */
  private readonly texts = new WeakMap<ControlWithSettings, string>()
  /** And what the properties were. */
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

  /** The document has been read: text and properties of a file belong together. */
  begin(): void {
    const { bound } = this
    for (const [control] of bound) this.texts.set(control, textIn(control) ?? '')
    this.values = new Map(bound.map(([, name]) => [name, this.valueOf(name)]))
  }

  /** To be called before an undo step ends. */
  followChanges(): void {
    const { bound, texts } = this
    for (const [control, name] of bound) {
      // An undo changes both, and leaves nothing to be laid out.
      if (!hasNewText(control)) continue
      const [before, now] = [texts.get(control), textIn(control)]
      // A control that has just come in, such as a copy, only gives what is missing.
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

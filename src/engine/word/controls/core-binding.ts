import type { Document } from '../document/document'
import type { CDataBinding } from './control-kinds'
import { setControlText, textOfControl } from './control-value'
import type { CInlineContentControl } from './inline-control'

/** The name that files have for the properties of the document as a whole, among their XML data. */
const coreStore = '{6C3C8BC8-F283-45AE-878A-BAB7291924A1}'
const names = ['title', 'subject', 'creator', 'keywords', 'description', 'category', 'contentStatus'] as const
type PropertyName = (typeof names)[number]

/** The property that a control shows, such as the title on a cover page. */
export function boundProperty({ storeItemId = '', path = '' }: Readonly<CDataBinding>): PropertyName | undefined {
  if (storeItemId.toUpperCase() !== coreStore) return undefined
  const [, last] = /\/(?:[\w.-]+:)?(\w+)(?:\[1\])?$/.exec(path) ?? []
  return names.find(name => name === last)
}

interface BoundControl {
  readonly control: CInlineContentControl
  readonly name: PropertyName
  /** What it said after the last step. */
  text: string
}

/** Other programs show the properties, whatever stands in the controls: both always say the same. */
export class CoreBinding {
  private readonly document: Document
  private readonly bound: readonly BoundControl[]
  private known: Document['coreProps']['props']

  constructor(document: Document, controls: Iterable<CInlineContentControl>) {
    this.document = document
    this.known = document.coreProps.props
    this.bound = Array.from(controls).flatMap(control => {
      const { binding } = control.settings
      const name = binding && boundProperty(binding)
      return name ? [{ control, name, text: textOfControl(control) }] : []
    })
  }

  /** To be called before an undo step ends. */
  followChanges(): void {
    const { coreProps } = this.document
    const next = coreProps.props.copy()
    for (const { control, name, text } of this.bound) {
      // An undo changes both, and leaves nothing to be laid out.
      if ((control.paragraph?.firstChangedLine ?? Infinity) === Infinity) continue
      const now = textOfControl(control)
      if (now !== text && now !== (next[name] ?? '')) next[name] = now
    }
    coreProps.setProps(next)
    for (const each of this.bound) {
      const { control, name } = each
      const value = coreProps.props[name] ?? ''
      if (value !== (this.known[name] ?? '') && control.paragraph && textOfControl(control) !== value) {
        setControlText(control, value)
      }
      each.text = textOfControl(control)
    }
    this.known = coreProps.props
  }
}

import { createGuid } from '../../common/base/guid'
import { translate } from '../../common/base/translate'
import { int32, record, string } from '../../common/base/records/records'
import type { ParagraphItem } from '../text/item-contract'
import { runsOf } from '../text/paragraph/paragraph-content'
import { textElements } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'

/** Properties of a building block: everything except its text. */
export class CDocPartProps extends record({
  name: string,
  style: string,
  guid: string,
  description: string,
  category: string,
  /** Gallery that contains the building block, such as "placeholder". */
  gallery: string,
  /** Type such as "bbPlcHdr", which is for placeholder text. */
  type: string,
  behavior: int32,
}) {}

/** Building block: text that a document stores in addition to its own text. */
export interface CDocPart {
  readonly props: Readonly<CDocPartProps>
  /** Content of the building block. Only copies of it are placed in paragraphs. */
  readonly items: readonly ParagraphItem[]
}

const prefix = 'DefaultPlaceholder_'

/** Placeholder texts for documents without their own, by the names that documents use for them. */
const usualTexts: ReadonlyMap<string, string> = new Map([
  [`${prefix}TEXT`, 'Your text here'],
  [`${prefix}LIST`, 'Choose an item'],
  [`${prefix}DATE`, 'Enter a date'],
  [`${prefix}EQUATION`, 'Type equation here'],
  [`${prefix}TEXTFORM`, ' '],
  [`${prefix}FORM_TEXT`, 'Your text here'],
  [`${prefix}FORM_LIST`, 'Choose an item'],
  [`${prefix}FORM_DATE`, 'Enter a date'],
  [`${prefix}FORM_SIGNATURE`, 'Signature'],
])

/** Whether every document has a building block with this name without storing it. */
export const isUsualPart = (name: string): boolean => usualTexts.has(name)

/** Returns the name of the usual placeholder text for a kind of control. */
export function usualPartName(kind: 'TEXT' | 'LIST' | 'DATE' | 'EQUATION', isForm: boolean): string {
  return `${prefix}${isForm && kind !== 'EQUATION' ? 'FORM_' : ''}${kind}`
}

/** Building blocks of a document. Controls refer to them by name to show them as placeholders. */
export class CDocPartStore {
  private readonly documentParts: CDocPart[] = []
  private readonly usual = new Map<string, CDocPart>()
  /** Reads the building blocks of the file. Called only when one is first needed. */
  private bring: (() => readonly CDocPart[]) | undefined = undefined

  /** All building blocks except those that every document has. */
  get parts(): readonly CDocPart[] {
    const { bring } = this
    this.bring = undefined
    if (bring) this.documentParts.unshift(...bring())
    return this.documentParts
  }

  expect(bring: () => readonly CDocPart[]): void {
    this.bring = bring
  }

  /** Returns the first building block with this name. */
  findDocPart(name: string): CDocPart | undefined {
    return this.parts.find(({ props }) => props.name === name) ?? this.findUsual(name)
  }

  private findUsual(name: string): CDocPart | undefined {
    const text = usualTexts.get(name)
    const known = this.usual.get(name)
    if (known || text === undefined) return known
    const run = new CTextRun()
    run.fill(textElements(translate(text)))
    const part = { props: placeholderProps(name), items: [run] }
    this.usual.set(name, part)
    return part
  }

  /** Whether the building block is one of the usual placeholders. Its formatting then depends on the control. */
  isDefaultPlaceholder(part: CDocPart): boolean {
    return this.usual.get(part.props.name ?? '') === part
  }

  addDocPart(part: CDocPart): CDocPart {
    this.documentParts.push(part)
    return part
  }

  /** Adds a building block with placeholder text. Without `name` it gets one that is unique, even across documents. */
  newDocPart(items: readonly ParagraphItem[], name = createGuid()): CDocPart {
    return this.addDocPart({ props: placeholderProps(name), items })
  }

  /** Adds a copy of a building block. Without `name`, both have the same one. */
  copyDocPart({ props, items }: CDocPart, name = props.name): CDocPart {
    const copy = props.copy()
    copy.name = name
    return this.addDocPart({ props: copy.share(), items: items.flatMap(item => item.copy({}) ?? []) })
  }
}

export const textOfItems = (items: readonly ParagraphItem[]): string =>
  [...runsOf({ content: items })]
    .flatMap(({ elements }) => elements)
    .map(({ codePoint }) => (codePoint === undefined ? '' : String.fromCodePoint(codePoint)))
    .join('')

/** Returns the properties of a building block with placeholder text. */
export function placeholderProps(name: string): Readonly<CDocPartProps> {
  return new CDocPartProps({ name, category: 'Common', gallery: 'placeholder', type: 'bbPlcHdr' }).share()
}

const stores = new WeakMap<object, CDocPartStore>()

/** Returns the building blocks of a document. The store is created at the first call. */
export function glossaryOf(document: object): CDocPartStore {
  const store = stores.get(document) ?? new CDocPartStore()
  stores.set(document, store)
  return store
}

import { createGuid } from '../../common/base/guid'
import { translate } from '../../common/base/translate'
import { int32, record, string } from '../../common/base/records/records'
import { isTextRun } from '../text/cursor/content-pos'
import type { ParagraphItem } from '../text/item-contract'
import { textElements } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'

/** What a building block has beside its text. */
export class CDocPartProps extends record({
  name: string,
  style: string,
  guid: string,
  description: string,
  category: string,
  /** Such as "placeholder". */
  gallery: string,
  /** Such as "bbPlcHdr", for text that asks for another one. */
  type: string,
  behavior: int32,
}) {}

/** A building block: text that documents keep beside their own. */
export interface CDocPart {
  readonly props: Readonly<CDocPartProps>
  /** They stand in no paragraph: copies do. */
  readonly items: readonly ParagraphItem[]
}

const prefix = 'DefaultPlaceholder_'

/** The texts that ask for input where a document has no others, by the names that documents give them. */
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

/** Every document has a text of that name, without keeping one. */
export const isUsualPart = (name: string): boolean => usualTexts.has(name)

/** The name of the text that every document has for controls of a kind. */
export function usualPartName(kind: 'TEXT' | 'LIST' | 'DATE' | 'EQUATION', isForm: boolean): string {
  return `${prefix}${isForm && kind !== 'EQUATION' ? 'FORM_' : ''}${kind}`
}

/** The building blocks of a document. Controls ask with them for a text, and name the one that they want. */
export class CDocPartStore {
  private readonly own: CDocPart[] = []
  private readonly usual = new Map<string, CDocPart>()
  /** Those of the file are read when somebody looks for one. */
  private bring: (() => readonly CDocPart[]) | undefined = undefined

  /** Without those that every document has. */
  get parts(): readonly CDocPart[] {
    const { bring } = this
    this.bring = undefined
    if (bring) this.own.unshift(...bring())
    return this.own
  }

  expect(bring: () => readonly CDocPart[]): void {
    this.bring = bring
  }

  /** Of several with the name, the first. */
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

  /** It looks as the control wants it. */
  isDefaultPlaceholder(part: CDocPart): boolean {
    return this.usual.get(part.props.name ?? '') === part
  }

  addDocPart(part: CDocPart): CDocPart {
    this.own.push(part)
    return part
  }

  /** Asks for a text. Without a name, it gets one that no other has, in other documents either. */
  newDocPart(items: readonly ParagraphItem[], name = createGuid()): CDocPart {
    return this.addDocPart({ props: placeholderProps(name), items })
  }

  /** Without a name, there are two with the same. */
  copyDocPart({ props, items }: CDocPart, name = props.name): CDocPart {
    const copy = props.copy()
    copy.name = name
    return this.addDocPart({ props: copy.share(), items: items.flatMap(item => item.copy({}) ?? []) })
  }
}

export const textOfItems = (items: readonly ParagraphItem[]): string =>
  items
    .flatMap(item => (isTextRun(item) ? item.elements : []))
    .map(({ codePoint }) => (codePoint === undefined ? '' : String.fromCodePoint(codePoint)))
    .join('')

/** Of text that asks for another one. */
export function placeholderProps(name: string): Readonly<CDocPartProps> {
  return new CDocPartProps({ name, category: 'Common', gallery: 'placeholder', type: 'bbPlcHdr' }).share()
}

const stores = new WeakMap<object, CDocPartStore>()

/** The building blocks of a document, which are made when first asked for. */
export function glossaryOf(document: object): CDocPartStore {
  const store = stores.get(document) ?? new CDocPartStore()
  stores.set(document, store)
  return store
}

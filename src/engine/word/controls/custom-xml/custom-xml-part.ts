import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { Change } from '../../../common/base/history/change'
import { history } from '../../../common/base/history/history'
import { addLargeValueChanges } from '../../../common/base/history/large-value-changes'
import { ofClass, registerChange, registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../../common/base/object-registry'
import { decodeXmlText } from '../../../common/base/package/xml-sax-parser'
import { XmlItem, XmlPullReader } from '../../../common/base/package/xml-pull-reader'
import { ControlDFH } from '../control-dfh'
import { CCustomXmlSchemaList, CXmlNamespaceMap } from './xml-namespaces'

/** Element of an XML text, or the root that contains the outermost element. */
export interface XmlNode {
  /** Name including its prefix. */
  readonly name: string
  readonly parent: XmlNode | undefined
  readonly children: XmlNode[]
  /** Namespaces that the element declares, by prefix. */
  readonly declared: Map<string, string>
  readonly attributes: Map<string, string>
  /** Text directly inside the element. */
  text: string
  /** Position of the start tag in the XML text. */
  start: number
  /** Position after the start tag. */
  contentStart: number
  /** Position of the end tag. */
  contentEnd: number
}

/** Largest depth of elements. Controls can't be bound to data with more levels. */
const mostLevels = 256
const instruction = /^\uFEFF?\s*<\?[^]*?\?>/

/** XML data that is stored in a document in addition to its text. */
export class CCustomXmlPart implements RecordedObject {
  readonly classNumber = ControlDFH.XmlPart
  readonly id: string
  /** Id by which controls refer to this data. */
  itemId: string
  readonly schemas: CCustomXmlSchemaList
  /** Text collected so far while a change in several pieces is undone or redone. */
  pending = ''
  private text: string
  private parsed: { readonly root: XmlNode; readonly namespaces: CXmlNamespaceMap } | undefined = undefined

  constructor(itemId: string, text: string, schemas = new CCustomXmlSchemaList(), id = objectRegistry.newId()) {
    this.id = id
    this.itemId = itemId
    this.text = text
    this.schemas = schemas
    objectRegistry.register(this)
  }

  get content(): string {
    return this.text
  }

  /** Root that contains the outermost element. Undefined if the text is incomplete or isn't XML. */
  get root(): XmlNode | undefined {
    return this.parse().root.children.length === 1 ? this.parse().root : undefined
  }

  get namespaces(): CXmlNamespaceMap {
    return this.parse().namespaces
  }

  private parse() {
    return (this.parsed ??= parseCustomXml(this.text))
  }

  /** Sets the text without recording it. Only for the changes in this file. */
  put(text: string): void {
    this.text = text
    this.parsed = undefined
  }

  /** Sets the text and records the change, in several pieces if the text is long. */
  setContent(text: string): void {
    if (history.isOn()) {
      addLargeValueChanges<CCustomXmlPart>(history, this, this.text, text, {
        start: part => new ContentEdge(part, ControlDFH.XmlStart),
        part: (part, before, now) => new ContentPiece(part, before, now),
        end: part => new ContentEdge(part, ControlDFH.XmlEnd),
      })
    }
    this.put(text)
  }

  writeRecord(stream: MemoryStream): void {
    stream.writeString(this.itemId)
    stream.writeString(this.text)
    this.schemas.write(stream)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.itemId = stream.readString()
    this.put(stream.readString())
    this.schemas.read(stream)
  }
}

registerObjectClass(ControlDFH.XmlPart, id => new CCustomXmlPart('', '', undefined, id))

/** Parses an XML text. An instruction is only allowed at the start, and is skipped. */
export function parseCustomXml(text: string): { readonly root: XmlNode; readonly namespaces: CXmlNamespaceMap } {
  const declaration = instruction.exec(text)?.[0].length ?? 0
  const reader = new XmlPullReader(text.slice(declaration))
  const namespaces = new CXmlNamespaceMap()
  const root = createNode('', undefined, declaration)
  let node = root
  let isEmpty = false
  for (let item = reader.next(); item !== XmlItem.Finished; item = reader.next()) {
    if (item === XmlItem.Text) node.text += decodeXmlText(reader.text)
    else if (item === XmlItem.ElementStart) {
      if (reader.depth > mostLevels) return { root: createNode('', undefined, 0), namespaces }
      const child = createNode(reader.name, node, text.lastIndexOf('<', declaration + reader.position - 1))
      for (const [name, value] of reader.readAttributes()) {
        const decoded = decodeXmlText(value)
        const [, prefix = ''] = /^xmlns(?::(.*))?$/.exec(name) ?? []
        if (name.startsWith('xmlns')) {
          child.declared.set(prefix, decoded)
          namespaces.add(prefix, decoded)
        }
        child.attributes.set(name, decoded)
      }
      child.contentStart = child.contentEnd = declaration + reader.position
      node.children.push(child)
      node = child
      isEmpty = reader.isEmptyElement
    } else {
      // An empty element has no end tag, and looking for one would search the whole text before it.
      if (!isEmpty) node.contentEnd = text.lastIndexOf('</', declaration + reader.position - 1)
      isEmpty = false
      node = node.parent ?? root
    }
  }
  return reader.isComplete ? { root, namespaces } : { root: createNode('', undefined, 0), namespaces }
}

function createNode(name: string, parent: XmlNode | undefined, start: number): XmlNode {
  const empty = { children: [], declared: new Map<string, string>(), attributes: new Map<string, string>(), text: '' }
  return { ...empty, name, parent, start, contentStart: start, contentEnd: start }
}

/** Change that marks the beginning or end of the pieces of a text. */
class ContentEdge implements Change {
  readonly target: CCustomXmlPart
  readonly type: number

  constructor(target: CCustomXmlPart, type: number) {
    this.target = target
    this.type = type
  }

  undo(): void {
    if (this.type === ControlDFH.XmlStart) this.target.put(this.target.pending)
    this.target.pending = ''
  }

  redo(): void {
    if (this.type === ControlDFH.XmlEnd) this.target.put(this.target.pending)
    this.target.pending = ''
  }

  writeBody(): void {}
  readBody(): void {}
}

class ContentPiece implements Change {
  readonly type = ControlDFH.XmlPiece
  readonly target: CCustomXmlPart
  private before: string
  private now: string

  constructor(target: CCustomXmlPart, before = '', now = '') {
    this.target = target
    this.before = before
    this.now = now
  }

  /** Undo applies the pieces from the last to the first. */
  undo(): void {
    this.target.pending = this.before + this.target.pending
  }

  redo(): void {
    this.target.pending += this.now
  }

  writeBody(stream: MemoryStream): void {
    stream.writeString(this.before)
    stream.writeString(this.now)
  }

  readBody(stream: BinaryStreamReader): void {
    this.before = stream.readString()
    this.now = stream.readString()
  }
}

const isPart = ofClass(ControlDFH.XmlPart)
for (const type of [ControlDFH.XmlStart, ControlDFH.XmlEnd]) {
  registerChange(type, (part: CCustomXmlPart) => new ContentEdge(part, type), isPart)
}
registerChange(ControlDFH.XmlPiece, (part: CCustomXmlPart) => new ContentPiece(part), isPart)

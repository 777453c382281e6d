import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import type { Change } from '../../common/base/history/change'
import { makeChange } from '../../common/base/history/history'
import { ofClass, registerChange, registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../common/base/object-registry'
import { bool, byte, enumeration, int32, record, string } from '../../common/base/records/records'
import type { Document } from './document'
import { DocumentDFH } from './document-dfh'

/** Protection settings of a document. Fields with a number in their name have no effect, but are kept for files. */
export class CDocProtectProps extends record({
  hashAlgorithm: byte,
  editType: enumeration(c_oZylEDocProtect),
  /** Whether the protection is active. */
  isEnforced: bool,
  restrictsFormatting: bool,
  hashValue: string,
  saltValue: string,
  spinCount: int32,
  legacy7: string,
  legacy8: string,
  legacy9: byte,
  /** Algorithm of the hash if `hashAlgorithm` is undefined. The hashed text is that of `documentPasswordKey`. */
  legacyAlgorithm: int32,
  legacy11: byte,
  legacy12: string,
  legacy13: byte,
  legacy14: string,
  legacy15: string,
}) {}

const noProtection = new CDocProtectProps().share()

/** Protection of a document. The interface gets a copy, changes it and passes it to the editor. */
export class CDocProtect implements RecordedObject {
  readonly classNumber = DocumentDFH.Protection
  readonly id: string
  /** The protected document. Undefined for a copy. */
  document: Document | undefined
  props: Readonly<CDocProtectProps> = noProtection
  /** Password that the user has typed. Only its hash is saved. */
  password: string | undefined = undefined

  constructor(document?: Document, id = objectRegistry.newId()) {
    this.document = document
    this.id = id
    objectRegistry.register(this)
  }

  get editType(): c_oZylEDocProtect {
    return this.props.isEnforced ? (this.props.editType ?? c_oZylEDocProtect.None) : c_oZylEDocProtect.None
  }

  /** Returns a copy that the interface can change. */
  copy(): CDocProtect {
    const copy = new CDocProtect()
    copy.props = this.props
    return copy
  }

  zyl_getEditType(): c_oZylEDocProtect {
    return this.editType
  }

  zyl_setEditType(editType: c_oZylEDocProtect): void {
    const props = this.props.copy()
    props.editType = editType
    props.isEnforced = editType !== c_oZylEDocProtect.None
    this.props = props.share()
  }

  zyl_setPassword(password: string): void {
    this.password = password
  }

  writeRecord(stream: MemoryStream): void {
    this.props.write(stream)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.props = new CDocProtectProps().read(stream).share()
  }
}

type c_oZylEDocProtect = (typeof c_oZylEDocProtect)[keyof typeof c_oZylEDocProtect]

registerObjectClass(DocumentDFH.Protection, id => new CDocProtect(undefined, id))

/** A field that is written twice in the bytes of a change. */
const repeatedField = 'legacy7'

/** Replaces the protection settings of a document. */
class DocProtectionChange implements Change {
  readonly type = DocumentDFH.ProtectionProps
  readonly target: CDocProtect
  private before: Readonly<CDocProtectProps>
  private now: Readonly<CDocProtectProps>
  private userId: string

  constructor(target: CDocProtect, now: Readonly<CDocProtectProps> = noProtection, userId = '') {
    this.target = target
    this.before = target.props
    this.now = now
    this.userId = userId
  }

  undo(): void {
    this.put(this.before)
  }

  redo(): void {
    this.put(this.now, this.userId)
  }

  private put(props: Readonly<CDocProtectProps>, userId?: string): void {
    this.target.props = props
    this.target.document?.onProtectionChanged(userId)
  }

  writeBody(stream: MemoryStream): void {
    for (const { name, kind, get } of CDocProtectProps.fields) {
      const value = get(this.now)
      for (let times = name === repeatedField ? 2 : 1; times > 0; times--) {
        stream.writeBool(value !== undefined)
        if (value !== undefined) kind.write(stream, value)
      }
    }
    stream.writeBool(this.userId !== '')
    if (this.userId !== '') stream.writeString(this.userId)
  }

  /**
   * Reads only the new settings. The previous ones, which undo restores, are those that the document has at this time.
   */
  readBody(stream: BinaryStreamReader): void {
    const props = new CDocProtectProps()
    for (const { name, kind, set } of CDocProtectProps.fields) {
      for (let times = name === repeatedField ? 2 : 1; times > 0; times--) {
        if (stream.readBool()) set(props, kind.read(stream))
      }
    }
    this.now = props.share()
    this.userId = stream.readBool() ? stream.readString() : ''
  }
}

registerChange(
  DocumentDFH.ProtectionProps,
  (target: CDocProtect) => new DocProtectionChange(target),
  ofClass(DocumentDFH.Protection),
)

export function setProtection(document: Document, props: Readonly<CDocProtectProps>, userId: string): void {
  const { protection } = document
  if (!protection.props.isEqual(props, true))
    makeChange(new DocProtectionChange(protection, props.copy().share(), userId))
}

import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../common/base/object-registry'
import { bool, byte, enumeration, int32, record, string } from '../../common/base/records/records'
import { DocumentDFH } from './document-dfh'

/** What a document allows to those who don't know its password. The fields from `legacy7` on are only kept. */
export class CDocProtectProps extends record({
  hashAlgorithm: byte,
  editType: enumeration(c_oZylEDocProtect),
  /** Without it, nothing is protected. */
  isEnforced: bool,
  restrictsFormatting: bool,
  hashValue: string,
  saltValue: string,
  spinCount: int32,
  legacy7: string,
  legacy8: string,
  legacy9: byte,
  legacy10: int32,
  legacy11: byte,
  legacy12: string,
  legacy13: byte,
  legacy14: string,
  legacy15: string,
}) {}

const noProtection = new CDocProtectProps().share()

/** The protection of a document. */
export class CDocProtect implements RecordedObject {
  readonly classNumber = DocumentDFH.Protection
  readonly id: string
  props: Readonly<CDocProtectProps> = noProtection

  constructor(id = objectRegistry.newId()) {
    this.id = id
    objectRegistry.register(this)
  }

  writeRecord(stream: MemoryStream): void {
    this.props.write(stream)
  }

  readRecord(stream: BinaryStreamReader): void {
    this.props = new CDocProtectProps().read(stream).share()
  }
}

registerObjectClass(DocumentDFH.Protection, id => new CDocProtect(id))

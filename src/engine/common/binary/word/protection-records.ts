/*
 * Writes and reads a document's protection as one record in its settings, which is left out if no
 * property is set.
 */
import { recordList } from '../../base/records/forms'
import { CDocProtectProps } from '../../../word/document/document-protection'
import type { DocyReadState } from './read-state'
import { ProtectionRecord, SettingsRecord } from './record-numbers'
import type { DocySaveContext } from './save-context'

/** File format of a document's protection. The properties of very old files are kept unchanged. */
const storedProtection = recordList(CDocProtectProps, ProtectionRecord)

export function writeProtection({ writer, document }: DocySaveContext): void {
  const props = document.protection.props.copy()
  // 0 counts as no algorithm. Clearing it on the copy leaves the document unchanged, and lets
  // `hasAny` be false if nothing else is set.
  if (props.hashAlgorithm === 0) props.hashAlgorithm = undefined
  if (props.hasAny()) writer.writeValue(SettingsRecord.DocumentProtection, storedProtection, props)
}

export function readProtection({ stream, document }: DocyReadState, length: number): void {
  document.protection.props = storedProtection.read(stream, length).share()
}

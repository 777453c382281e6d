import { DrawingBinaryReader, DrawingBinaryWriter } from '../../base/records/attribute-block-records'
import { readCoreProps, writeCoreProps } from '../../drawing/format/document-properties'
import { trackChanges } from '../../../word/text/props/track-changes-state'
import type { DocyReadState } from './read-state'
import { PropertiesRecord } from './record-numbers'
import type { DocySaveContext } from './save-context'

/** Title, author and their like. Whoever writes them makes a new revision. */
export function writeProperties({ stream, document }: DocySaveContext): void {
  const writer = new DrawingBinaryWriter(stream)
  const { props } = document.coreProps
  writer.writeChild(PropertiesRecord.Core, props, () =>
    writeCoreProps(writer, props, trackChanges.userName || undefined),
  )
}

export function readProperties({ stream, document }: DocyReadState): void {
  if (stream.readByte() === PropertiesRecord.Core) {
    document.coreProps.props = readCoreProps(new DrawingBinaryReader(stream)).share()
  }
}

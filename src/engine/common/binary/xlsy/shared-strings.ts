/** Reads and writes the list of a workbook's texts. Cells refer to a text by its index in this list. */
import type { CellFont } from '../../../cell/format/cell-font'
import { storedFont } from '../../../cell/format/format-records'
import { TextRun } from '../../../cell/model/cells/cell-access'
import { wholeRunFont } from '../../../cell/model/cells/cell-text-runs'
import type { SharedStrings, SharedText } from '../../../cell/model/cells/shared-strings'
import { SharedReading } from '../../base/records/forms'
import { string } from '../../base/records/records'
import { BinaryCommonReader, ReadResult, type BinaryCommonWriter } from '../../base/records/type-length-records'
import type { XlsyOpenContext } from './open-context'
import { RunRecord, SharedStringRecord, SiRecord } from './record-numbers'

/** Texts that are used by the cells written so far. */
export class SharedStringTable {
  private readonly strings: SharedStrings
  private readonly indexes = new Map<number, number>()

  constructor(strings: SharedStrings) {
    this.strings = strings
  }

  /** Returns the index of a text in the file. `textId` is its number in the workbook. */
  indexOf(textId: number): number {
    let index = this.indexes.get(textId)
    if (index === undefined) this.indexes.set(textId, (index = this.indexes.size))
    return index
  }

  write(writer: BinaryCommonWriter): void {
    for (const textId of this.indexes.keys()) {
      writer.writeItem(SharedStringRecord.Si, () => writeText(writer, this.strings.get(textId) ?? ''))
    }
  }
}

function writeText(writer: BinaryCommonWriter, text: SharedText): void {
  if (typeof text === 'string') {
    writer.writeValue(SiRecord.Text, string, text)
    return
  }
  for (const run of text) {
    writer.writeItem(SiRecord.Run, () => {
      writer.writeValue(RunRecord.RunProps, storedFont, run.font)
      writer.writeValue(RunRecord.Text, string, run.text)
    })
  }
}

/** Adds the texts of a file to the workbook. Returns their numbers in the workbook, in the order of the file. */
export function readSharedStrings({ stream, reader, workbook }: XlsyOpenContext): number[] {
  const { sharedStrings } = workbook
  const fonts = new SharedReading<CellFont>({
    read: (source, length) => wholeRunFont(storedFont.read(source, length)),
  })
  const textIds: number[] = []
  reader.readRecords(stream.bytesLeft, type => {
    if (type !== SharedStringRecord.Si) return ReadResult.ReadUnknown
    textIds.push(sharedStrings.append(readText(reader, fonts)))
    return ReadResult.ReadOk
  })
  return textIds
}

function readText(reader: BinaryCommonReader, fonts: SharedReading<CellFont>): SharedText {
  const { stream } = reader
  let text = ''
  const runs: TextRun[] = []
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type === SiRecord.Text) text = stream.readStringBytes(length)
    else if (type === SiRecord.Run) runs.push(readRun(reader, fonts))
    else return ReadResult.ReadUnknown
    return ReadResult.ReadOk
  })
  return runs.length > 0 ? runs : text
}

function readRun(reader: BinaryCommonReader, fonts: SharedReading<CellFont>): TextRun {
  const { stream } = reader
  let text = ''
  let font: Readonly<CellFont> | undefined
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type === RunRecord.Text) text = stream.readStringBytes(length)
    else if (type === RunRecord.RunProps) font = fonts.read(stream, length)
    else return ReadResult.ReadUnknown
    return ReadResult.ReadOk
  })
  return new TextRun(text, font)
}

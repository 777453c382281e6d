import { NeedsCode, withoutWaiting } from '../base/needs-code'
import type { CDocCoreFields } from '../drawing/format/document-properties'
import { XlsyFileReader } from '../binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../binary/xlsy/xlsy-file-writer'
import { closeGaps } from './copied-gaps'
import { PayloadPrefix } from './payloads'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../cell/model/cell-rectangle'
import { Workbook } from '../../cell/model/workbook'
import { registerWorkbookSeams } from '../../cell/model/book/workbook-seams'
import type { Worksheet } from '../../cell/model/worksheet'

/** Copied cells, on a sheet of a workbook that is never shown. */
export interface PastedSheet {
  readonly sheet: Worksheet
  readonly range: CellRectangle
  /**
   * Whether the cells come from another program. Their texts are then read as if the user had typed them where they are
   * pasted.
   */
  readonly isTyped?: boolean
  /** Whether the cells come from a text document. Its pictures are then pasted as part of the content. */
  readonly isFromDocument?: boolean
  /** The place where the cells were copied, if they haven't changed there since. */
  readonly original?: Pick<PastedSheet, 'sheet' | 'range'> | undefined
}

/** The last cell of a sheet, which is normally empty. Used as the range if no cells are copied. */
const lastCell = new CellRectangle(lastSheetColumn, lastSheetRow)

/**
 * Returns the payload of copied cells with its prefix. `ranges` must be ranges that can be copied together. If there
 * are none, only the selected drawings are copied. The payload contains no document properties except `properties`.
 */
export function sheetPayload(
  sheet: Worksheet,
  ranges: readonly CellRectangle[],
  properties?: Readonly<CDocCoreFields>,
): string {
  const [first = lastCell, ...others] = ranges
  const range = others.reduce((whole, each) => whole.union(each), first)
  const bytes = new XlsyFileWriter(sheet.workbook).write({ selection: { sheet, range }, properties })
  return PayloadPrefix.xls + new TextDecoder().decode(bytes)
}

/** Reads a whole sheet from a payload with its prefix. Returns undefined if it can't be read. */
export function readCopiedSheet(payload: string): Worksheet | undefined {
  if (!payload.startsWith(PayloadPrefix.xls)) return undefined
  const workbook = new Workbook()
  try {
    new XlsyFileReader('paste').read(payload.slice(PayloadPrefix.xls.length), workbook)
  } catch (cause) {
    if (cause instanceof NeedsCode) throw cause
    return undefined
  }
  return workbook.sheets[0]
}

registerWorkbookSeams({ readCopiedSheet: payload => withoutWaiting(() => readCopiedSheet(payload)) })

/** Reads copied cells from a payload without its prefix. Returns undefined if the payload is damaged. */
export function readSheetPayload(payload: string | Uint8Array): PastedSheet | undefined {
  const workbook = new Workbook()
  try {
    const { pastedRange } = new XlsyFileReader('paste').read(payload, workbook)
    const sheet = workbook.sheets[0]
    const range = CellRectangle.fromA1(pastedRange ?? '')
    return sheet && range && { sheet, range: closeGaps(sheet, range) }
  } catch (cause) {
    if (cause instanceof NeedsCode) throw cause
    return undefined
  }
}

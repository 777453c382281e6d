import { NeedsCode, withoutWaiting } from '../base/needs-code'
import type { CDocCoreFields } from '../drawing/format/document-properties'
import { XlsyFileReader } from '../binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../binary/xlsy/xlsy-file-writer'
import { PayloadPrefix } from './payloads'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../cell/model/cell-rectangle'
import { removeColumns, removeRows } from '../../cell/model/structure/insert-delete'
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

/**
 * Removes the rows or columns between several copied ranges, and returns the range that contains the remaining cells.
 */
function closeGaps(sheet: Worksheet, whole: CellRectangle): CellRectangle {
  const { ranges } = sheet.selection
  const [first] = ranges
  if (!first || ranges.length < 2) return whole
  const areBelowEachOther = first.c1 === ranges[1]!.c1 && first.c2 === ranges[1]!.c2
  const sides = ranges.map(({ r1, c1, r2, c2 }) => (areBelowEachOther ? ([r1, r2] as const) : ([c1, c2] as const)))
  sides.sort(([one], [other]) => other - one)
  const remove = areBelowEachOther ? removeRows : removeColumns
  let removed = 0
  sheet.workbook.history.withoutRecording(() => {
    for (let i = 0; i + 1 < sides.length; i++) {
      const [from, to] = [sides[i + 1]![1] + 1, sides[i]![0] - 1]
      if (to < from) continue
      remove(sheet, from, to)
      removed += to - from + 1
    }
  })
  const { c1, r1, c2, r2 } = whole
  return areBelowEachOther ? new CellRectangle(c1, r1, c2, r2 - removed) : new CellRectangle(c1, r1, c2 - removed, r2)
}

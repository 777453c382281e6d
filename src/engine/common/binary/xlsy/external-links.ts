/** The binary form of links to other workbooks, with copies of the cells that formulas read. */
import {
  ExternalCell,
  ExternalDefinedName,
  ExternalRow,
  ExternalSheetData,
} from '../../../cell/model/external/external-cells'
import { externalPathFromText, externalPathToText } from '../../../cell/model/external/external-path'
import { ExternalReference, ExternalReferenceData } from '../../../cell/model/external/external-reference'
import { fullLocalPath } from '../../../cell/model/external/local-document'
import type { WorkbookLink } from '../../../cell/model/book/workbook-links'
import { ReferenceData } from '../../base/external-data-link'
import { recordList, recordsOf } from '../../base/records/forms'
import { converted, list, nested, record, string } from '../../base/records/records'
import { workbookRecords } from './record-kinds'
import {
  externalBookNumbers,
  externalCellNumbers,
  externalNameNumbers,
  externalReferenceNumbers,
  externalRowNumbers,
  listEntry,
  WorkbookRecord,
} from './record-numbers'
import { numbered, rawBytes } from '../stored-fields'

/**
 * A link to a workbook as stored. `id` holds the path, which `toStored` takes from the link and
 * `fromStored` turns back into `path`.
 */
class ExternalBook extends record({
  id: string,
  sheetNames: list(string),
  definedNames: list(nested(ExternalDefinedName)),
  sheetDataSets: list(nested(ExternalSheetData)),
}) {}

const row = recordList(
  ExternalRow,
  numbered(externalRowNumbers, { cells: recordsOf(listEntry, recordList(ExternalCell, externalCellNumbers)) }),
)
/**
 * Both the `id` of a book and the `fileKey` of a link go through this pair, the first function
 * when writing and the second when reading.
 */
const storedPath = converted(string, externalPathToText, externalPathFromText)
const externalBook = recordList(
  ExternalBook,
  numbered(externalBookNumbers, {
    id: storedPath,
    sheetNames: recordsOf(listEntry, string),
    definedNames: recordsOf(listEntry, recordList(ExternalDefinedName, externalNameNumbers)),
    sheetDataSets: recordsOf(
      listEntry,
      recordList(ExternalSheetData, { rows: [listEntry, recordsOf(listEntry, row)] }),
    ),
  }),
)

/** A link in files. Links to anything except workbooks are kept as bytes. */
class StoredLink extends record({
  fileKey: string,
  instanceId: string,
  book: nested(ExternalBook),
  rawLink1: rawBytes,
  rawLink2: rawBytes,
}) {}

const links = recordsOf(
  listEntry,
  recordList(StoredLink, numbered(externalReferenceNumbers, { fileKey: storedPath, book: externalBook })),
)

/**
 * A link with a path becomes a record with a book, and any other link a record with raw bytes, so
 * no record holds both.
 */
function toStored(link: WorkbookLink): StoredLink {
  if ('path' in link) {
    // Just the path is stored here. Read back, the link becomes an `ExternalReference` with empty
    // lists.
    if (!(link instanceof ExternalReference)) return new StoredLink({ book: new ExternalBook({ id: link.path }) })
    const { path: id, sheetNames, definedNames, sheetDataSets, referenceData } = link.data
    // Without reference data both fields stay undefined, and from that `fromStored` sees that
    // there was none.
    const { fileKey, instanceId } = referenceData ?? {}
    const book = new ExternalBook({ id, sheetNames, definedNames, sheetDataSets })
    return new StoredLink({ fileKey, instanceId, book })
  }
  const { type, data, referenceData } = link
  const { fileKey, instanceId } = referenceData ?? {}
  // The type itself is not stored. The filled field tells it: `rawLink1` for type 1, otherwise
  // `rawLink2`, which is read back as type 2.
  return new StoredLink({ fileKey, instanceId, ...(type === 1 ? { rawLink1: data } : { rawLink2: data }) })
}

function fromStored({ fileKey, instanceId, book, rawLink1, rawLink2 }: Readonly<StoredLink>): WorkbookLink {
  // One of the two is enough, so a link with just an `instanceId` keeps its reference data.
  const hasKey = fileKey !== undefined || instanceId !== undefined
  const referenceData = hasKey ? new ReferenceData({ fileKey, instanceId }) : undefined
  // Raw links must be tested first, because the code below makes an `ExternalReference` even from
  // a record without a book.
  if (rawLink1) return { type: 1, data: rawLink1, referenceData }
  if (rawLink2) return { type: 2, data: rawLink2, referenceData }
  const { id = '', sheetNames = [], definedNames = [], sheetDataSets = [] } = book ?? {}
  const path = fullLocalPath(id)
  return new ExternalReference(
    new ExternalReferenceData({ path, sheetNames, definedNames, sheetDataSets, referenceData }),
  )
}

workbookRecords.register(WorkbookRecord.ExternalReferences, {
  write({ externalReferences }, { stream }) {
    links.write(stream, externalReferences.map(toStored))
  },
  // Links are appended in stored order, which is the order that `write` took them in. If the list
  // can't be read, nothing is added.
  read({ externalReferences }, { stream }) {
    for (const link of links.read(stream) ?? []) externalReferences.push(fromStored(link))
  },
})

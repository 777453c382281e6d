/** The binary form of the metadata of cells. A formula with a dynamic result needs an entry there. */
import {
  DynamicArrayProperties,
  FutureBlock,
  FutureMetadata,
  MdxEntry,
  MdxKpi,
  MdxProperty,
  MdxSet,
  MdxTuple,
  MetadataBlock,
  MetadataReference,
  MetadataType,
  WorkbookMetadata,
} from '../../../cell/model/cell-metadata'
import { recordList, recordsOf, repeated } from '../../base/records/forms'
import { int32, string } from '../../base/records/records'
import { workbookRecords } from './record-kinds'
import {
  dynamicArrayNumbers,
  futureBlockNumbers,
  futureMetadataNumbers,
  listEntry,
  mdxKpiNumbers,
  mdxNumbers,
  mdxPropertyNumbers,
  mdxSetNumbers,
  mdxTupleNumbers,
  metadataNumbers,
  metadataReferenceNumbers,
  metadataTypeNumbers,
  WorkbookRecord,
} from './record-numbers'
import { numbered } from '../stored-fields'

/**
 * Tuples and sets both keep their members as repeated integers, so the two forms below share this
 * one.
 */
const members = repeated(int32)
const mdxEntry = recordList(
  MdxEntry,
  numbered(mdxNumbers, {
    tuple: recordList(MdxTuple, numbered(mdxTupleNumbers, { members })),
    set: recordList(MdxSet, numbered(mdxSetNumbers, { members })),
    memberProperty: recordList(MdxProperty, mdxPropertyNumbers),
    kpi: recordList(MdxKpi, mdxKpiNumbers),
  }),
)
const reference = recordList(MetadataReference, metadataReferenceNumbers)
/**
 * Used for both `cells` and `values`. The same `listEntry` number marks a block in the list and a
 * reference within a block.
 */
const blocks = recordsOf(listEntry, recordList(MetadataBlock, { references: [listEntry, repeated(reference)] }))
const dynamicArray = recordList(DynamicArrayProperties, dynamicArrayNumbers)
/**
 * These constants are built from one another as the module loads, so the inner forms come first:
 * `dynamicArray`, then `futureBlock`, then `futureMetadata`. Another order would throw.
 */
const futureBlock = recordList(FutureBlock, numbered(futureBlockNumbers, { dynamicArray }))
const futureMetadata = recordList(FutureMetadata, numbered(futureMetadataNumbers, { blocks: repeated(futureBlock) }))

const storedMetadata = recordList(
  WorkbookMetadata,
  numbered(metadataNumbers, {
    types: recordsOf(listEntry, recordList(MetadataType, metadataTypeNumbers)),
    strings: recordsOf(listEntry, string),
    mdx: recordsOf(listEntry, mdxEntry),
    cells: blocks,
    values: blocks,
    future: recordsOf(listEntry, futureMetadata),
  }),
)

workbookRecords.register(WorkbookRecord.Metadata, {
  isCopied: true,
  write(_workbook, { metadata, stream }) {
    // The metadata comes from the context, not from the workbook. If there is none, nothing goes
    // into the stream.
    if (metadata) storedMetadata.write(stream, metadata)
  },
  read(workbook, context) {
    // Replaces the workbook's metadata as a whole. This comes before the loop, which searches what
    // was just read for the entries of dynamic arrays and notes them in the context.
    workbook.metadata = storedMetadata.read(context.stream)
    for (const entry of workbook.metadata.findDynamicArrays()) context.dynamicArrayEntries.add(entry)
  },
})

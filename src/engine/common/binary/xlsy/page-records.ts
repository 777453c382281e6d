/** Records of a sheet's print settings: margins, paper, headers and footers, page breaks. */
import { HeaderFooterRecord } from '../../../cell/model/page/header-footer-record'
import { HeaderFooterPicture } from '../../../cell/model/page/header-footer-pictures'
import { PageMargins, PageOptions } from '../../../cell/model/page/page-options'
import { PageSetup } from '../../../cell/model/page/page-setup'
import { PaperSizeTable } from '../../../cell/model/page/paper-sizes'
import { PageBreak, type PageBreakList } from '../../../cell/model/page/page-break-list'
import type { Worksheet } from '../../../cell/model/worksheet'
import { propertyList, recordList, recordsOf } from '../../base/records/forms'
import { byte, converted, string } from '../../base/records/records'
import { dataAddressOf, keepPictureData } from '../../images/user-pictures'
import { sheetRecords, type RecordKind } from './record-kinds'
import {
  headerFooterNumbers,
  headerFooterPictureNumbers,
  listEntry,
  pageBreakNumbers,
  pageMarginsNumbers,
  pageSetupNumbers,
  printOptionsNumbers,
  SheetRecord,
} from './record-numbers'
import { allIn, numbered } from '../stored-fields'

const margins = propertyList(PageMargins, pageMarginsNumbers)
/**
 * The paper code has to fit in one byte, while the other fields keep the forms that `PageSetup`
 * gives them.
 */
const setup = propertyList(PageSetup, numbered(pageSetupNumbers, { paperSize: byte }))
const printOptions = propertyList(PageOptions, printOptionsNumbers)

sheetRecords.register(SheetRecord.PageMargins, {
  write({ pageOptions }, { stream }) {
    margins.write(stream, pageOptions.pageMargins)
  },
  read(sheet, { stream }) {
    // Margins, page setup and print options are separate records that change the same
    // `pageOptions`. Each reader therefore starts from a copy of the sheet's current options.
    // Starting from new ones would lose what another of these records has already set.
    const pageMargins = sheet.pageOptions.pageMargins.copy().merge(margins.read(stream))
    sheet.pageOptions = Object.assign(sheet.pageOptions.copy(), { pageMargins }).share()
  },
})

sheetRecords.register(SheetRecord.PageSetup, {
  write({ pageOptions }, { stream }) {
    setup.write(stream, withPaperCode(pageOptions.pageSetup))
  },
  read(sheet, { stream }) {
    const pageSetup = withPaperMeasures(sheet.pageOptions.pageSetup.copy().merge(setup.read(stream)))
    sheet.pageOptions = Object.assign(sheet.pageOptions.copy(), { pageSetup }).share()
  },
})

/** Returns the setup as files store it: a known paper size only has a code, any other one a width and height. */
function withPaperCode(pageSetup: Readonly<PageSetup>): PageSetup {
  const { paperSize = -1, width, height } = pageSetup
  const paper = PaperSizeTable.getSize(paperSize)
  // If the table has no paper for the code and the setup has no measurements, undefined is
  // compared with undefined. Both tests are then true, so an unknown code is written back as it
  // was read. If the measurements differ from those of the code's paper, the code is ignored and
  // one is looked up by size.
  const isOwn = width === paper?.width && height === paper?.height
  const code = isOwn ? pageSetup.paperSize : PaperSizeTable.findCode(width ?? 0, height ?? 0)
  const next: PageSetup = pageSetup.copy()
  next.paperSize = code
  // The measurements can go once there is a code, because `withPaperMeasures` gets them back from
  // it. Without a code they are all that describes the paper, so they stay.
  if (code !== undefined) next.width = next.height = undefined
  return next
}

/**
 * Replaces the paper code with the paper's width and height in a setup from a file. An unknown code is kept, without
 * measurements. A known code is kept too if another code has the same size and comes first. An invalid number of the
 * first page is removed.
 */
function withPaperMeasures(setupOfFile: PageSetup): PageSetup {
  const { paperSize, firstPageNumber = 0 } = setupOfFile
  if (paperSize !== undefined) {
    // These replace any measurements that came with the code, also by undefined if the code is
    // unknown.
    const { width, height } = PaperSizeTable.getSize(paperSize) ?? {}
    Object.assign(setupOfFile, { width, height })
    // The code is dropped only if `withPaperCode` would find the same one again by size. If codes
    // 3 and 4 had equal sizes and `findCode` returned 3, a stored 4 would be saved as 3 unless it
    // were kept here.
    if (PaperSizeTable.findCode(width ?? 0, height ?? 0) === paperSize) setupOfFile.paperSize = undefined
  }
  // A missing number counts as 0 and passes. The highest number that is kept is 0x7ffffffe.
  if (firstPageNumber < 0 || firstPageNumber >= 0x7fffffff) setupOfFile.firstPageNumber = undefined
  return setupOfFile
}

sheetRecords.register(SheetRecord.PrintOptions, {
  write({ pageOptions }, { stream }) {
    printOptions.write(stream, pageOptions)
  },
  read(sheet, { stream }) {
    sheet.pageOptions = sheet.pageOptions.copy().merge(printOptions.read(stream)).share()
  },
})

/**
 * An empty text is read as undefined, so it is the same as a missing one.
 */
const codeText = converted(
  string,
  (text: string) => text,
  text => text || undefined,
)
/**
 * Whatever is left in `texts` gets the form of a text. A new number for a field of another type
 * must be taken out here too.
 */
const { alignWithMargins, differentFirst, differentOddEven, scaleWithDoc, ...texts } = headerFooterNumbers
const headerFooter = recordList(HeaderFooterRecord, {
  alignWithMargins,
  differentFirst,
  differentOddEven,
  scaleWithDoc,
  ...allIn(texts, codeText),
})

sheetRecords.register(SheetRecord.HeaderFooter, {
  write(sheet, { stream }) {
    const written = sheet.headerFooter.copy()
    // True is left out of the file, so only false is stored as a value. The copy keeps this from
    // changing the sheet.
    if (written.scaleWithDoc) written.scaleWithDoc = undefined
    headerFooter.write(stream, written)
  },
  read(sheet, { stream }) {
    // Unlike the page options, this replaces the whole object and merges nothing.
    sheet.headerFooter = headerFooter.read(stream).share()
  },
})

/** File format of a picture's address. Pictures that belong to the document are stored as data URLs. */
const pictureData = converted(
  string,
  (id: string) => dataAddressOf(id) ?? id,
  address => (address.startsWith('data:') ? keepPictureData(address) : address || undefined),
)
const pictures = recordsOf(
  listEntry,
  recordList(HeaderFooterPicture, numbered(headerFooterPictureNumbers, { image: pictureData })),
)

sheetRecords.register(SheetRecord.HeaderFooterPictures, {
  write({ headerFooterPictures }, { stream }) {
    if (headerFooterPictures.length > 0) pictures.write(stream, headerFooterPictures)
  },
  read(sheet, { stream }) {
    sheet.headerFooterPictures = (pictures.read(stream) ?? []).map(picture => picture.share())
  },
})

const breaks = recordsOf(listEntry, recordList(PageBreak, pageBreakNumbers))

/**
 * The direction of a break follows from the record that holds it: the reader sets `isColumn` on a
 * copy of each entry, whatever the entry contained. `listOf` gets the sheet on each call, because
 * one kind serves all sheets.
 */
function breaksOf(listOf: (sheet: Worksheet) => PageBreakList, isColumn: boolean): RecordKind<Worksheet> {
  return {
    write(sheet, { stream }) {
      breaks.write(stream, listOf(sheet).all)
    },
    read(sheet, { stream }) {
      const pageBreaks = breaks.read(stream) ?? []
      listOf(sheet).set(pageBreaks.map(each => Object.assign(each.copy(), { isColumn }).share()))
    },
  }
}

sheetRecords.register(
  SheetRecord.RowBreaks,
  breaksOf(({ rowBreaks }) => rowBreaks, false),
)
sheetRecords.register(
  SheetRecord.ColBreaks,
  breaksOf(({ columnBreaks }) => columnBreaks, true),
)

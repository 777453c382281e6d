/** Document types and file types that the editors support. */

type ApplicationKind = 'word' | 'cell' | 'slide' | 'pdf' | 'diagram'

interface DocumentType {
  /** File type of a document that doesn't specify one. */
  readonly fileType: string
  readonly applicationFolder: string
}

/** Document types by the `documentType` of a configuration. The last four are older names that hosts still use. */
export const documentTypes: ReadonlyMap<string, DocumentType> = new Map([
  ['word', { fileType: 'docx', applicationFolder: 'documenteditor' }],
  ['cell', { fileType: 'xlsx', applicationFolder: 'spreadsheeteditor' }],
  ['slide', { fileType: 'pptx', applicationFolder: 'presentationeditor' }],
  ['pdf', { fileType: 'pdf', applicationFolder: 'pdfeditor' }],
  ['diagram', { fileType: 'vsdx', applicationFolder: 'visioeditor' }],
  ['text', { fileType: 'docx', applicationFolder: 'documenteditor' }],
  ['spreadsheet', { fileType: 'xlsx', applicationFolder: 'spreadsheeteditor' }],
  ['presentation', { fileType: 'pptx', applicationFolder: 'presentationeditor' }],
  ['text-pdf', { fileType: 'pdf', applicationFolder: 'documenteditor' }],
])

function kindsByFileType(groups: Partial<Record<ApplicationKind, string>>): ReadonlyMap<string, ApplicationKind> {
  const kinds = Object.keys(groups) as ApplicationKind[]
  return new Map(kinds.flatMap(kind => (groups[kind] ?? '').split(' ').map(fileType => [fileType, kind] as const)))
}

/** File types that a host may open, with the kind of application for each. */
export const acceptedFileTypes = kindsByFileType({
  cell: 'xls xlsx ods csv gsheet xlsm xlt xltm xltx fods ots xlsb sxc et ett numbers',
  slide: 'pps ppsx ppt pptx odp gslides pot potm potx ppsm pptm fodp otp sxi dps dpt key odg',
  pdf: 'pdf djvu xps oxps',
  word:
    'doc docx odt gdoc txt rtf mht htm html mhtml epub docm dot dotm dotx fodt ott fb2 xml hform docxf sxw stw wps ' +
    'wpt pages hwp hwpx md hml',
  diagram: 'vsdx vssx vstx vsdm vssm vstm',
})

/**
 * Kind of application for a file type if no document type is given. Types that aren't listed open as text documents,
 * except for PDF files and those with a fixed layout, which are treated separately.
 */
export const applicationsByFileType = kindsByFileType({
  cell: 'xls xlsx ods csv xlst xlsy gsheet xlsm xlt xltm xltx fods ots xlsb numbers',
  slide: 'pps ppsx ppt pptx odp pptt ppty gslides pot potm potx ppsm pptm fodp otp key odg',
  diagram: 'vsdx vssx vstx vsdm vssm vstm',
})

/** Whether a file has a fixed layout and can only be viewed. PDF files don't count, because they can be edited. */
export const isFixedLayout = (fileType: string | undefined): boolean => /^(djvu|xps|oxps)$/.test(fileType ?? '')

export const isFormTemplate = (fileType: string | undefined): boolean => /^(hform|docxf)$/.test(fileType ?? '')

/** Reads and writes newer settings, which are in lists of extensions. Unknown extensions are preserved unchanged. */
import { writeXmlText } from '../../../common/base/package/xml-writer'
import type { FieldRecord } from '../../../common/base/records/records'
import type { KeptMarkup } from '../table/own-kinds'
import { type ChildForm, ElementForm, type PivotXmlWriter } from './element-form'
import type { PivotXmlReader } from './pivot-xml-reader'

const namespace = 'xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main"'

/** A known extension, with its URI and the name of the element that it contains. */
interface ExtensionKind {
  readonly uri: string
  readonly element: string
}

export const tableExtension: ExtensionKind = {
  uri: '{962EF5D1-5CA2-4c93-8EF4-DBF5C05439D2}',
  element: 'x14:pivotTableDefinition',
}
export const cacheExtension: ExtensionKind = {
  uri: '{725AE2AE-9491-48be-B2B4-4EB974FC3084}',
  element: 'x14:pivotCacheDefinition',
}
export const fieldExtension: ExtensionKind = {
  uri: '{2946ED86-A175-432a-8AC1-64E0C546D7DE}',
  element: 'x14:pivotField',
}
export const dataFieldExtension: ExtensionKind = {
  uri: '{E15A36E0-9728-4e99-A89B-3F7291B0FE68}',
  element: 'x14:dataField',
}

type Extended<Value> = { extension: Readonly<Value> | undefined }

/** Returns the form of a list of extensions. The extension of this kind is in the `extension` field of the record. */
export function extensionList<Value extends FieldRecord & { keptMarkup: KeptMarkup | undefined }>(
  kind: ExtensionKind,
  form: ElementForm<Value>,
): ChildForm<Extended<Value>> {
  return {
    name: 'extLst',
    field: 'extension',
    read: (reader, owner) =>
      readExtensions(reader, kind, () => {
        owner.extension = form.read(reader)
        return true
      }),
    write(writer, { extension }, keptMarkup) {
      const write = extension && (() => form.write(writer, kind.element, extension))
      writeExtensions(writer, kind, write, keptMarkup)
    },
  }
}

/**
 * Calls `read` when the reader is at the start of the element of this kind. Returns the markup of all other extensions.
 * If `read` returns false, the markup of this one is included too.
 */
export function readExtensions(reader: PivotXmlReader, { uri, element }: ExtensionKind, read: () => boolean): string {
  let keptMarkup = ''
  const { depth } = reader
  while (reader.nextChild(depth)) {
    const start = reader.elementStart
    const attributes = reader.readAttributes()
    // Other declarations may be needed by the content, so such an extension is preserved as a whole.
    const isPlain = [...attributes.keys()].every(name => name === 'uri' || name === 'xmlns:x14')
    const isFound = isPlain && attributes.get('uri') === uri && reader.nextChild(depth + 1) && reader.name === element
    const isUnderstood = isFound && read()
    const entry = reader.readFrom(start, depth)
    if (!isUnderstood) keptMarkup += entry
  }
  return keptMarkup
}

export function writeExtensions(
  { stream }: PivotXmlWriter,
  { uri }: ExtensionKind,
  write: (() => void) | undefined,
  keptMarkup: string,
): void {
  if (!write && keptMarkup === '') return
  writeXmlText(stream, '<extLst>')
  if (write) {
    writeXmlText(stream, `<ext uri="${uri}" ${namespace}>`)
    write()
    writeXmlText(stream, '</ext>')
  }
  writeXmlText(stream, `${keptMarkup}</extLst>`)
}

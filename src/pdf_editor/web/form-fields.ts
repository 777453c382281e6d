import type { PDFDocumentProxy } from 'pdfjs-dist'

/** A place on a page where a form field is shown. The library reports it with the data of its field. */
interface FieldObject {
  id: string
  /** Index of the page. */
  page: number
  type: string
  value?: unknown
  /** Value that the field has while this check box or radio button is on. */
  exportValues?: unknown
}

export async function readFields(document: PDFDocumentProxy): Promise<FieldObject[]> {
  // The type declaration describes an older format of this result.
  const fields = (await document.getFieldObjects()) as unknown as ReadonlyMap<string, FieldObject[]> | null
  return [...(fields?.values() ?? [])].flat()
}

/** Returns whether each check box and radio button is switched on in the file, by its id. */
export async function readButtons(document: PDFDocumentProxy): Promise<Map<string, boolean>> {
  const buttons = (await readFields(document)).filter(({ type }) => type === 'checkbox' || type === 'radiobutton')
  return new Map(buttons.map(({ id, value, exportValues }) => [id, value === exportValues]))
}

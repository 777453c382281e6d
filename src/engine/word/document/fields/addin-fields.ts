import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { createGuid } from '../../../common/base/guid'
import { CFieldCharGroup } from '../../text/fields/complex-field'
import { replaceResult, stretchesOfResult } from '../../text/fields/field-editing'
import { setInstruction } from '../../text/fields/field-parts'
import { FieldKind } from '../../text/fields/instruction-rows'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'

/** A field that an add-in has put into the text. */
export interface AddinField {
  readonly id: string
  /** What the add-in keeps there. */
  readonly value: string
  /** What the text shows. */
  readonly content: string
}

/** As long as the document is open, by what begins the field. */
const ids = new WeakMap<object, string>()

function addinFieldsOf(document: Document): readonly { readonly id: string; readonly field: CFieldCharGroup }[] {
  return document.fields.fields.flatMap(field => {
    if (!(field instanceof CFieldCharGroup) || field.instruction.kind !== FieldKind.AddIn) return []
    const id = ids.get(field.begin) ?? createGuid()
    ids.set(field.begin, id)
    return [{ id, field }]
  })
}

const keyword = /^\s*ADDIN\s?/i

export function getAddinFields(document: Document): readonly AddinField[] {
  return addinFieldsOf(document).map(({ id, field }) => {
    const elements = stretchesOfResult(field).flatMap(({ run, position, count }) =>
      run.elements.slice(position, position + count),
    )
    const content = elements.map(({ codePoint }) => (codePoint === undefined ? '' : String.fromCodePoint(codePoint)))
    return { id, value: field.instructionText.replace(keyword, '').trimEnd(), content: content.join('') }
  })
}

/** Fields get what the records with their ids say. An empty value or content stays as it was, and so does a field without a record. */
export function updateAddinFields(document: Document, records: readonly AddinField[]): boolean {
  const fields = addinFieldsOf(document)
  const found = records.flatMap(record => {
    const { field } = fields.find(({ id }) => id === record.id) ?? {}
    return field ? [{ field, record }] : []
  })
  const elements = [...new Set(found.map(({ field }) => field.paragraph))].filter(isParagraph)
  if (elements.length === 0) return false
  const step = (): void => {
    for (const { field, record } of found) {
      if (record.value !== '') setInstruction(field, ` ADDIN ${record.value} `)
      if (record.content !== '') replaceResult(field, record.content)
    }
  }
  return runAction(document, DocumentAction.Fields, step, { elements, kind: LockCheckKind.CheckElementContent })
}

import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { createGuid } from '../../../common/base/guid'
import { CFieldCharGroup } from '../../text/fields/complex-field'
import { replaceResult, shownTextOf } from '../../text/fields/field-editing'
import { setInstruction } from '../../text/fields/field-parts'
import { FieldKind } from '../../text/fields/instruction-rows'
import { isParagraph } from '../../text/layout/paragraph-spacing'
import { runAction } from '../actions'
import type { Document } from '../document'
import { DocumentAction } from '../document-dfh'

/** A field that an add-in has inserted. */
export interface AddinField {
  readonly id: string
  /** Data that the add-in has stored in the field. */
  readonly value: string
  /** Text that the field shows. */
  readonly content: string
}

/** Ids of fields by their first element. They are valid until the document is closed. */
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
    return { id, value: field.instructionText.replace(keyword, '').trimEnd(), content: shownTextOf(field) }
  })
}

/** Changes the fields whose ids are in `records`. Empty values and contents are ignored. */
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

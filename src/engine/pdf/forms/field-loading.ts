import { needCode } from '../../common/base/needs-code'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { CPdfDocument } from '../document/pdf-document'
import { pageObjectLists } from '../document/pdf-page'
import { type FieldInfo, readFormsInfo } from '../module/forms-info'
import { PdfActionType } from '../module/pdf-codes'
import type { RawObjects } from '../module/raw-objects'
import { CPdfCheckBox } from './check-box'
import type { CPdfField } from './field'
import { CPdfFieldData, CPdfWidgetProps, widgetFields } from './field-props'
import { valueOf } from './field-values'
import { CPdfForm } from './form'
import { setForm } from './form-of'
import { formatLoaded } from './form-steps'
import { createField } from './new-field'
import { CPdfParentField } from './other-fields'
import { FormScripts, loadFormEngine } from './scripts/form-scripts'

/**
 * Puts the fields of a file onto their pages, without undo. `pageOffset` is the index in the document of the file's
 * first page.
 */
export function loadFields(document: CPdfDocument, objects: RawObjects, pageOffset: number): void {
  const info = readFormsInfo(objects)
  if (!info) return
  // Loading waits for the engine. Otherwise the form wouldn't react to the first taps.
  if (needsEngine([...info.Fields, ...info.Parents])) needCode(loadFormEngine)
  runWithoutHistory(() => {
    const form = new CPdfForm(document, info.scripts)
    setForm(document, form)
    const known = new Map<number, CPdfField>()
    for (const parent of info.Parents) known.set(parent.objectNumber, createFieldFromInfo(document, parent, known))
    for (const page of new Set(info.Fields.map(field => field.page))) {
      const target = page === undefined ? undefined : document.pages[pageOffset + page]
      if (!target) continue
      const fields = info.Fields.filter(field => field.page === page).map(field => {
        const created = createFieldFromInfo(document, field, known, target.entry.originIndex)
        known.set(field.objectNumber, created)
        return created
      })
      pageObjectLists.fields.insert(target, target.objects.fields.length, fields)
    }
    const hidden = lineagesOf(
      info.Fields.filter(({ objectNumber }) => !known.has(objectNumber)),
      info.Parents,
    )
    const calculated = info.CO.flatMap(number => known.get(number)?.widgets[0] ?? [])
    mergeGroups(form)
    form.namesChanged()
    form.calculationOrder = [...new Set(calculated.map(({ holder }) => holder))]
    form.knownNumbers = [...known.keys()].filter(number => !hidden.has(number))
    formatLoaded(form)
  })
}

/** Returns the object numbers of the fields and of everything above them. */
function lineagesOf(fields: readonly FieldInfo[], parents: readonly FieldInfo[]): ReadonlySet<number> {
  const byNumber = new Map(parents.map(parent => [parent.objectNumber, parent]))
  const numbers = new Set<number>()
  for (const field of fields) {
    let level: FieldInfo | undefined = field
    for (; level && !numbers.has(level.objectNumber); level = byNumber.get(level.parent ?? -1)) {
      numbers.add(level.objectNumber)
    }
  }
  return numbers
}

/** Whether any script of the fields contains more than plain function calls, and so needs the interpreter. */
export function needsEngine(fields: readonly FieldInfo[]): boolean {
  const actions = fields.flatMap(({ props, data }) => [...(props.actions ?? []), ...(data.actions ?? [])])
  const scripts = actions.flatMap(({ kind, script }) => (kind === PdfActionType.Script && script ? script : []))
  return [...new Set(scripts)].some(script => FormScripts.needsEngine(script))
}

export function createFieldFromInfo(
  { file }: CPdfDocument,
  info: FieldInfo,
  known: ReadonlyMap<number, CPdfField>,
  originIndex?: number,
): CPdfField {
  const { type, objectNumber, hasPicture, checkedState, parent } = info
  const props = info.props.copy()
  props.parent = parent === undefined ? undefined : known.get(parent)
  const shared = props.share()
  const field = createField(type, shared, info.data)
  field.source = { file, originIndex, objectNumber, hasPicture, checkedState, parent, props: shared, data: info.data }
  return field
}

/**
 * Joins fields with the same name and type into one field that is shown in several places. Fields in which the file has
 * different texts stay apart, because one of the texts would be lost.
 */
function mergeGroups(form: CPdfForm): void {
  const groups = new Map<string, Set<CPdfField>>()
  for (const { holder, type } of form.widgets) {
    const name = `${type} ${holder.fullName}`
    groups.set(name, (groups.get(name) ?? new Set()).add(holder))
  }
  for (const holders of groups.values()) {
    const [first] = holders
    if (!first || holders.size < 2) continue
    const texts = new Map([...holders].map(holder => [String(valueOf(holder)), holder]))
    texts.delete('')
    if (texts.size > 1 && !(first.widgets[0] instanceof CPdfCheckBox)) continue
    const [filled = first] = texts.values()
    const { value, values, indexes } = filled.data
    const data = Object.assign(first.data.copy(), { value, values, indexes }).share()
    const { name, parent } = first.props
    const joined = new CPdfParentField(new CPdfWidgetProps({ name, parent }).share(), data)
    joined.mergedData = data
    for (const widget of [...holders].flatMap(({ widgets }) => widgets)) {
      widget.data = noData
      widgetFields.name.set(widget, undefined)
      widgetFields.parent.set(widget, joined)
      // Joining the fields is no change of the file.
      if (widget.source) widget.source = { ...widget.source, props: widget.props }
    }
  }
}

const noData = new CPdfFieldData().share()

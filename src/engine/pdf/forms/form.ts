import { history } from '../../common/base/history/history'
import { bringPictures } from '../../common/page/picture-upload'
import { ScriptError } from '../../common/scripting/script-object'
import type { Point } from '../../common/graphics/matrix-2d'
import { activateObject, blurActiveObject } from '../document/active-object'
import { refresh } from '../document/history-actions'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfPage } from '../document/pdf-page'
import { PdfTriggerType } from '../module/pdf-codes'
import { runActions } from './action-runner'
import { CPdfField, lineageOf } from './field'
import { tapField } from './field-clicks'
import { valueOf, type FieldValue } from './field-values'
import {
  changeValues,
  checkKeystroke,
  commitTyped,
  formatFields,
  fillFromScreen,
  resetFields,
  setButtonIcon,
} from './form-steps'
import { FormScripts } from './scripts/form-scripts'
import { scriptErrors } from './scripts/script-fields'
import type { TextChange, WrittenField } from './written-field'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Something that the form has to say, such as why an entry is refused. */
    zyl_onFormNotice: [text: string]
    /** The list of a field is to be shown, or its calendar. The point is in pixels of the editing area. */
    zyl_onShowPDFFormsActions: [field: CPdfField, x: number, y: number]
  }
}

/** The form of a PDF file: its fields with what they do to each other. */
export class CPdfForm {
  readonly document: CPdfDocument
  /** In this order fields calculate what they say. */
  calculationOrder: readonly CPdfField[] = []
  /** Of all that the opened file has of the form. */
  knownNumbers: readonly number[] = []
  /** The same of pages that came from other files. They can be gone again. */
  readonly mergedNumbers = new WeakMap<CPdfPage, readonly number[]>()
  readonly scripts: FormScripts
  /** Its value is being calculated. */
  calculated: CPdfField | undefined = undefined
  /** Fields are not filled in, but moved and sized. */
  isEditing = false
  /** Formats change no field. */
  isFormatting = false
  private names: Map<string, CPdfField> | undefined = undefined
  /** Those whose fields have the names. There is another list when pages come or go. */
  private namedPages: object | undefined = undefined

  /** `scripts` are those of the file itself, which define functions. */
  constructor(document: CPdfDocument, scripts: readonly string[] = []) {
    this.document = document
    this.scripts = new FormScripts(this, scripts)
  }

  // Fields and their names

  /** In the order in which the tab key goes through them. */
  get widgets(): readonly CPdfField[] {
    return this.document.objectsOf('fields').filter(object => object instanceof CPdfField)
  }

  /** Also in undo and redo, and when fields come or go. */
  namesChanged(): void {
    this.names = undefined
  }

  private get byName(): ReadonlyMap<string, CPdfField> {
    const { pages } = this.document.file ?? {}
    if (this.names && this.namedPages === pages) return this.names
    this.namedPages = pages
    const names = new Map<string, CPdfField>()
    for (const widget of this.widgets) {
      for (const field of lineageOf(widget.holder)) if (!names.has(field.fullName)) names.set(field.fullName, field)
    }
    return (this.names = names)
  }

  fieldOf(fullName: string): CPdfField | undefined {
    return this.byName.get(fullName)
  }

  /** The field itself, or all that stand below it. */
  fieldsBelow(fullName: string): readonly CPdfField[] {
    const field = this.fieldOf(fullName)
    if (!field || field.widgets.length > 0) return field ? [field] : []
    return [...this.byName].flatMap(([name, other]) =>
      name.startsWith(`${fullName}.`) && other.widgets.length > 0 ? [other] : [],
    )
  }

  valueOf(field: CPdfField): FieldValue {
    return valueOf(field)
  }

  addToCalculation(field: CPdfField): void {
    const { holder } = field
    if (!this.calculationOrder.includes(holder)) this.calculationOrder = [...this.calculationOrder, holder]
  }

  /** Scripts may not set what is being calculated, and formats set nothing. */
  checkSettable(field: CPdfField): void {
    if (this.isFormatting || this.calculated?.holder === field.holder) throw new ScriptError(scriptErrors.notNow)
  }

  // What is done with them

  fieldHovered(field: CPdfField, isOver: boolean): void {
    if (field.answers) runActions(this, field, isOver ? PdfTriggerType.MouseEnter : PdfTriggerType.MouseExit)
  }

  fieldPressed(field: CPdfField): void {
    if (field.answers) runActions(this, field, PdfTriggerType.MouseDown)
  }

  fieldTapped(field: CPdfField, point: Point): void {
    if (!field.answers) return
    if (field.isFillable) tapField(this, field, point)
    runActions(this, field, PdfTriggerType.MouseUp)
  }

  fieldLeft(field: CPdfField): void {
    // Something was taken back while somebody wrote: with it goes what he has written.
    if (history.inUndoRedo) return
    field.inHeldStep(() => {
      commitTyped(this, field)
      runActions(this, field, PdfTriggerType.Blur)
    })
  }

  /** A field gets what is typed. */
  enter(field: CPdfField): void {
    if (this.document.active.current === field) return
    activateObject(this.document, field)
    field.inHeldStep(() => runActions(this, field, PdfTriggerType.Focus))
  }

  leave(): void {
    blurActiveObject(this.document)
    this.document.editor?.selectionChanged()
  }

  /** On from the active field to the next one that can be seen, or back. Behind the last one the first follows. */
  focusNext(direction: 1 | -1): void {
    const { widgets, document } = this
    const current = widgets.findIndex(widget => widget === document.active.current)
    const others = direction > 0 ? widgets.slice(current + 1) : widgets.slice(0, Math.max(current, 0)).toReversed()
    const next = others.find(widget => widget.isShown('screen')) ?? widgets.at(direction > 0 ? 0 : -1)
    if (!next || next === document.active.current) return
    this.enter(next)
    const { page } = next
    if (page) document.editor?.viewer.showArea(page, next.bounds)
    document.editor?.selectionChanged()
    refresh(document)
  }

  checkKeystroke(field: WrittenField, change: TextChange): TextChange | undefined {
    return checkKeystroke(this, field, change)
  }

  /** One undo step, with all that follows from it. */
  setValue(field: CPdfField, value: FieldValue): void {
    changeValues(this, put => put(field, value))
  }

  /** What the screens have for a field that the user has touched: an option by what it exports, a text, or a day such as "2026-12-24". */
  fill(id: string, kind: 'item' | 'text' | 'day', value: string): void {
    const field = this.widgets.find(widget => widget.id === id)
    if (field?.isFillable) fillFromScreen(this, field, kind, value)
  }

  /** It is no longer drawn by the file, which has formatted what it says. Part of a step. */
  format(field: CPdfField): void {
    formatFields(this, [field.holder])
  }

  reset(names?: readonly string[], isExcluding = false): void {
    resetFields(this, names, isExcluding)
  }

  /** The device offers its pictures: to be called inside the user's tap. */
  chooseIcon(button: CPdfField): void {
    const { editor } = this.document
    if (!editor || !button.isFillable) return
    void bringPictures(editor, ([id]) => {
      if (id !== undefined) setButtonIcon(this, button, id)
    })
  }

  showNotice(text: string): void {
    if (text !== '') this.document.editor?.raise('zyl_onFormNotice', text)
  }
}

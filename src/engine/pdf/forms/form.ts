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
    /** Called when the form has a message for the user, such as why an entry is refused. */
    zyl_onFormNotice: [text: string]
    /**
     * Called when the options or the calendar of a field should be shown. The point is in pixels of the editing area.
     */
    zyl_onShowPDFFormsActions: [field: CPdfField, x: number, y: number]
  }
}

/** The form of a PDF file: its fields, and how they affect each other. */
export class CPdfForm {
  readonly document: CPdfDocument
  /** Fields with calculated values, in the order of their calculation. */
  calculationOrder: readonly CPdfField[] = []
  /** Object numbers of all fields in the opened file. */
  knownNumbers: readonly number[] = []
  /** Object numbers of the fields on pages that were inserted from other files. Such pages can be removed again. */
  readonly mergedNumbers = new WeakMap<CPdfPage, readonly number[]>()
  readonly scripts: FormScripts
  /** Field whose value is being calculated. */
  calculated: CPdfField | undefined = undefined
  /** Whether fields can be moved and resized instead of being filled in. */
  isEditing = false
  /** Whether fields are being formatted. Meanwhile, scripts can't set fields. */
  isFormatting = false
  private names: Map<string, CPdfField> | undefined = undefined
  /** List of pages for which `names` is valid. It is replaced when pages are added or removed. */
  private namedPages: object | undefined = undefined

  /** `scripts` are the scripts of the file itself, which define functions. */
  constructor(document: CPdfDocument, scripts: readonly string[] = []) {
    this.document = document
    this.scripts = new FormScripts(this, scripts)
  }

  // Fields and their names

  /** Fields as they are shown on the pages, in the order of the Tab key. */
  get widgets(): readonly CPdfField[] {
    return this.document.objectsOf('fields').filter(object => object instanceof CPdfField)
  }

  /** Called when fields were renamed, added or removed, also by undo and redo. */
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

  /** Returns the field with this name or, if it isn't shown itself, all shown fields below it. */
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

  /** Lets a field be calculated after the others, unless it has a place in the order already. */
  addToCalculation({ holder }: CPdfField): void {
    const isKnown = this.calculationOrder.some(field => field.holder === holder)
    if (!isKnown) this.calculationOrder = [...this.calculationOrder, holder]
  }

  /**
   * Throws a `ScriptError` if a script can't set the field now, because the field is being calculated or fields are
   * being formatted.
   */
  checkSettable(field: CPdfField): void {
    if (this.isFormatting || this.calculated?.holder === field.holder) throw new ScriptError(scriptErrors.notNow)
  }

  // User input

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
    // Undo and redo must not cause new steps.
    if (history.inUndoRedo || field.isUntouched) return
    field.inHeldStep(() => {
      commitTyped(this, field)
      runActions(this, field, PdfTriggerType.Blur)
    })
  }

  /** Makes a field active, so that it receives what is typed. */
  enter(field: CPdfField): void {
    if (this.document.active.current === field) return
    activateObject(this.document, field)
    if (this.document.active.current === field) this.fieldEntered(field)
  }

  fieldEntered(field: CPdfField): void {
    field.inHeldStep(() => runActions(this, field, PdfTriggerType.Focus))
  }

  leave(): void {
    blurActiveObject(this.document)
    this.document.editor?.selectionChanged()
  }

  /** Activates the next or previous visible field, and continues at the other end of the form. */
  focusNext(direction: 1 | -1): void {
    const { widgets, document } = this
    const current = widgets.findIndex(widget => widget === document.active.current)
    const others = direction > 0 ? widgets.slice(current + 1) : widgets.slice(0, Math.max(current, 0)).toReversed()
    const next = others.find(widget => widget.isShown('screen')) ?? widgets.at(direction > 0 ? 0 : -1)
    if (!next || next === document.active.current) return
    this.enter(next)
    const { current: entered } = document.active
    if (entered?.page) document.editor?.viewer.showArea(entered.page, entered.bounds)
    document.editor?.selectionChanged()
    refresh(document)
  }

  checkKeystroke(field: WrittenField, change: TextChange): TextChange | undefined {
    return checkKeystroke(this, field, change)
  }

  /** Sets the value of a field. This is one undo step, together with all changes that follow from it. */
  setValue(field: CPdfField, value: FieldValue): void {
    changeValues(this, put => put(field, value))
  }

  /**
   * Fills in what the user has chosen on a screen: the index of an option, a text, or a day such as
   * "2026-12-24".
   */
  fill(id: string, kind: 'item' | 'text' | 'day', value: string): void {
    const field = this.widgets.find(widget => widget.id === id)
    if (field?.isFillable) fillFromScreen(this, field, kind, value)
  }

  /** Formats the value of a field that isn't drawn by the file. Must be called in an undo step. */
  format(field: CPdfField): void {
    formatFields(this, [field.holder])
  }

  reset(names?: readonly string[], isExcluding = false): void {
    resetFields(this, names, isExcluding)
  }

  /** Lets the user choose a picture on the device as the icon of a button. Must be called while a tap is handled. */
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

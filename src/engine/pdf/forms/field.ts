import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { ObjectLock } from '../../common/base/co-editing/object-lock'
import type { MemoryStream } from '../../common/base/memory-stream'
import { CFormatObjectBase } from '../../common/drawing/format/format-object-base'
import { leaveDrawings } from '../../common/drawing/control/selection/selection'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { cornersOfRectangle, type Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { ContainerInput } from '../../word/blocks/container-input'
import type { KeyPress } from '../../word/blocks/text-keys'
import type { TextForm } from '../../word/text/item-contract'
import type { ControlActions } from '../../word/view/control-marks'
import { pictureAddress } from '../annotations/file-picture'
import type { DrawingMode, PagePress, PdfPageObject } from '../document/page-object'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import { PdfDisplay, PdfFieldFlag, type PdfFieldType } from '../module/pdf-codes'
import type { PointRect } from '../module/rendering-module'
import { drawWidgetBox, shadeFillable } from './field-appearance'
import { createEditShape, rectOfShape, updateEditShape } from './edit-shape'
import { chosenIndexes, exportValueOf } from './field-options'
import { CPdfFieldData, CPdfWidgetProps, dataFields, widgetFields } from './field-props'
import type { CPdfForm } from './form'
import { formOf } from './form-of'
import { uprightBox, type UprightBox } from './widget-geometry'

const noProps = new CPdfWidgetProps().share()
const noData = new CPdfFieldData().share()

/** Data of a field in the opened file. */
interface FieldSource {
  readonly file: CPdfFile | undefined
  /** Index of the page in the file, or undefined if the field itself isn't shown on a page. */
  readonly originIndex: number | undefined
  readonly objectNumber: number
  /** Whether the file contains an appearance of the field. */
  readonly hasPicture: boolean
  /** Name of the "on" state of a check box or radio button in the file. */
  readonly checkedState?: string | undefined
  /** Object number of the parent field. */
  readonly parent?: number | undefined
  readonly props: Readonly<CPdfWidgetProps>
  readonly data: Readonly<CPdfFieldData>
}

/**
 * A form field, a place where a field is shown, or in most cases both. A field that is shown in several places has a
 * kid without a name for each of them.
 */
export abstract class CPdfField extends CFormatObjectBase<CPdfWidgetProps> implements PdfPageObject {
  abstract readonly type: PdfFieldType
  readonly isPdfField = true
  readonly layer = 'fields'
  readonly lock = new ObjectLock()
  private ownPage: CPdfPage | undefined = undefined
  /**
   * Value and other data of the field. For a kid without a name, those of its parent are used instead: see `holder`.
   * Must be changed with `dataFields`.
   */
  data: Readonly<CPdfFieldData> = noData
  /** Kids in the order in which they were added. The list is derived from the `parent` property of the kids. */
  readonly kids: CPdfField[] = []
  private knownParent: CPdfField | undefined = undefined
  source: FieldSource | undefined = undefined

  get fileNumbers(): readonly number[] {
    return this.source ? [this.source.objectNumber] : []
  }

  /** Whether the appearance in the file is shown as part of the page. */
  protected isDrawnByFile = false
  /** Whether the file was told to show the field differently from its original state. */
  private isShownDifferently = false
  private isLayingOut = false
  private editShape: Shape | undefined = undefined

  constructor(props: Readonly<CPdfWidgetProps> = noProps, data: Readonly<CPdfFieldData> = noData, id?: string) {
    super(props, id)
    this.data = data.share()
    this.joinParent()
  }

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    this.data.write(stream)
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.data = new CPdfFieldData().read(stream).share()
    this.joinParent()
  }

  get page(): CPdfPage | undefined {
    return this.ownPage
  }

  set page(page: CPdfPage | undefined) {
    this.form?.namesChanged()
    this.ownPage = page
    this.form?.namesChanged()
  }

  // Parents and kids

  get parent(): CPdfField | undefined {
    return this.props.parent
  }

  private joinParent(): void {
    const { knownParent: before, parent } = this
    if (before === parent) return
    before?.kids.splice(before.kids.indexOf(this), 1)
    parent?.kids.push(this)
    this.knownParent = parent
  }

  /** The field that has the value and the other data that all places of the field share. */
  get holder(): CPdfField {
    return this.parent && this.props.name === undefined ? this.parent : this
  }

  get fieldData(): Readonly<CPdfFieldData> {
    return this.holder.data
  }

  /** The value as it is shown to the user. Undefined for buttons and boxes. */
  get valueText(): string | undefined {
    return undefined
  }

  hideUnseen(hide: (text: string) => string): void {
    const { holder, widgets, valueText } = this
    const { defaultValue, values, options = [] } = holder.data
    // The default value of a visible field belongs to the empty form, like its labels.
    if (valueText === undefined || widgets.some(widget => widget.isShown('screen'))) return
    if (defaultValue !== undefined) dataFields.defaultValue.set(holder, hide(defaultValue))
    const hidden = hide(valueText)
    if (hidden === valueText) return
    // The options stay. If only the chosen one were missing, everybody would know which one it was.
    const choices = chosenIndexes(holder.data).map(index => options[index]!)
    const kept = choices.filter(({ text = '' }) => hide(text) === text).map(exportValueOf)
    dataFields.value.set(holder, values ? undefined : hidden)
    dataFields.values.set(holder, values && kept)
    dataFields.indexes.set(holder, undefined)
    dataFields.formatted.set(holder, undefined)
  }

  /** Names of all fields from the root to this one, separated by dots. */
  get fullName(): string {
    const names = Array.from(lineageOf(this), ({ props }) => props.name)
    return names
      .filter(name => name !== undefined)
      .toReversed()
      .join('.')
  }

  /** All places where the field is shown. */
  get widgets(): readonly CPdfField[] {
    const { holder } = this
    const kids = holder.kids.filter(kid => kid.props.name === undefined)
    // Removed pages keep their fields.
    return [holder, ...kids].filter(({ page }) => page !== undefined && page.index >= 0)
  }

  hasFlag(flag: (typeof PdfFieldFlag)[keyof typeof PdfFieldFlag]): boolean {
    return ((this.fieldData.flags ?? 0) & flag) !== 0
  }

  get form(): CPdfForm | undefined {
    return formOf(this.page?.document)
  }

  /**
   * Choices or the calendar that the screens offer to fill in the field. Undefined if the user can only type or tap.
   */
  get choice(): ControlActions | undefined {
    return undefined
  }

  // Changes, including undo and redo

  onChanged(): void {
    this.page?.onObjectChanged(this)
  }

  onNamesChanged(): void {
    this.joinParent()
    this.form?.namesChanged()
    this.onChanged()
  }

  onDataChanged(): void {
    for (const widget of this.widgets) widget.onChanged()
  }

  /** Shape for moving and resizing the field while the form is edited, otherwise undefined. */
  get drawing(): GraphicObjectBase | undefined {
    if (this.form?.isEditing !== true) return undefined
    if (!this.editShape) {
      this.editShape = createEditShape(this)
      updateEditShape(this, this.editShape)
    }
    return this.editShape
  }

  /** Takes over the position of the shape after it was moved. Must be called during an editing step. */
  applyDrawing(): void {
    if (!this.editShape || !this.page) return
    widgetFields.rect.set(this, rectOfShape(this.editShape))
    if (!this.isShownByFile) this.form?.format(this)
  }

  // Position

  get bounds(): PointRect {
    const [left = 0, top = 0, right = left, bottom = top] = this.props.rect ?? []
    return { left, top, right, bottom }
  }

  get box(): UprightBox {
    return uprightBox(this.bounds, this.props.rotation ?? 0)
  }

  hitTest({ x, y }: Point): boolean {
    const { left, top, right, bottom } = this.bounds
    return this.isShown('screen') && x >= left && x <= right && y >= top && y <= bottom
  }

  // Appearance

  /** Whether the field is drawn. While the form is edited, the screen also shows hidden fields. */
  isShown(mode: DrawingMode): boolean {
    if (mode !== 'print' && this.form?.isEditing) return true
    const { display = PdfDisplay.Visible } = this.props
    if (display === PdfDisplay.Hidden) return false
    return display !== (mode === 'print' ? PdfDisplay.NoPrint : PdfDisplay.NoView)
  }

  /** Whether the field reacts to taps. This doesn't depend on the permission to fill in forms. */
  get answers(): boolean {
    return !this.hasFlag(PdfFieldFlag.ReadOnly)
  }

  /** Whether the user can change the value. */
  get isFillable(): boolean {
    return this.answers && this.page?.document?.editor?.permits('fillForm') !== false
  }

  /**
   * Data for which the file has the appearance of the field. A pasted field that has joined another one can have had a
   * different value. Undefined for new fields.
   */
  get dataInFile(): Readonly<CPdfFieldData> | undefined {
    const { source, holder } = this
    const isFromHolder = holder.source !== undefined && holder.source.objectNumber === source?.parent
    return isFromHolder ? holder.source?.data : source?.data
  }

  /** Whether the appearance in the file still matches the field. */
  protected get isAsInFile(): boolean {
    const { source, props, fieldData } = this
    if (!source?.hasPicture) return false
    if (this.keepsPicture) return String(props.rect) === String(source.props.rect)
    return isSameLook(props, source.props) && this.showsSame(fieldData, this.dataInFile ?? source.data)
  }

  /** Whether two values of the field have the same appearance. */
  protected showsSame(one: Readonly<CPdfFieldData>, other: Readonly<CPdfFieldData>): boolean {
    if (one === other) return true
    const compared = one.copy()
    const { defaultValue, defaultValues, actions } = other
    Object.assign(compared, { defaultValue, defaultValues, actions })
    return compared.isEqual(other)
  }

  /**
   * Whether the field always keeps its appearance from the file, because parts of it can't be drawn by the editor. The
   * appearance is scaled to the size of the field.
   */
  protected get keepsPicture(): boolean {
    return false
  }

  /** Whether the appearance in the file is kept when saving. */
  get isShownByFile(): boolean {
    return this.keepsPicture || this.isAsInFile
  }

  /**
   * Name of the state whose appearance is shown, if it isn't the one in the file. Always undefined for fields with a
   * single appearance.
   */
  protected get shownState(): string | undefined {
    return undefined
  }

  layOut(): void {
    const { page, editShape } = this
    if (editShape && page) updateEditShape(this, editShape)
    this.isDrawnByFile = page !== undefined && this.isAsInFile
    this.tellFile()
    if (!page || this.isDrawnByFile) return
    this.isLayingOut = true
    try {
      this.layOutContent()
    } finally {
      this.isLayingOut = false
    }
  }

  /** Tells the file how to show the field as part of the page. */
  private tellFile(): void {
    const { source, props, isDrawnByFile, shownState } = this
    if (source?.originIndex === undefined) return
    const isDisplayedAsInFile = props.display === source.props.display && !this.form?.isEditing
    const isUsual = isDrawnByFile && isDisplayedAsInFile && shownState === undefined
    if (isUsual && !this.isShownDifferently) return
    this.isShownDifferently = !isUsual
    const shown = {
      isOnScreen: isDrawnByFile && this.isShown('screen'),
      isOnPaper: isDrawnByFile && this.isShown('print'),
      state: shownState,
    }
    source.file?.showField(source.originIndex, source.objectNumber, isUsual ? undefined : shown)
  }

  /** Called when the text must be laid out again, for example because its fonts have been loaded. */
  onTextChanged(): void {
    if (!this.isLayingOut) this.onChanged()
  }

  /** Called before the field is drawn, if its appearance is not taken from the file. */
  protected layOutContent(): void {}

  /** "all" if the field has a background, even while the page's own picture shows the field. */
  get covers(): 'all' | undefined {
    return this.isShown('screen') && (this.props.background ?? []).length > 0 ? 'all' : undefined
  }

  drawBackground(renderer: RendererBase, mode: DrawingMode): void {
    if (this.isShown(mode) && !this.isDrawnByFile && !this.keepsPicture) drawWidgetBox(this, renderer)
  }

  draw(renderer: RendererBase, mode: DrawingMode): void {
    if (!this.isShown(mode)) return
    if (!this.isDrawnByFile) this.paintAboveBackground(renderer)
    if (mode === 'screen' && this.drawing) return this.drawing.draw(renderer)
    if (mode === 'screen' && this.takesInput && !this.isActive) shadeFillable(this, renderer)
  }

  drawWhole(renderer: RendererBase): void {
    if (this.isShownByFile) this.paintPicture(renderer)
    else this.paint(renderer)
  }

  /** Draws the field from its properties, unless it keeps its appearance from the file. */
  paint(renderer: RendererBase): void {
    if (!this.keepsPicture) drawWidgetBox(this, renderer)
    this.paintAboveBackground(renderer)
  }

  private paintAboveBackground(renderer: RendererBase): void {
    if (this.keepsPicture) this.paintPicture(renderer)
    else this.paintContent(renderer)
  }

  /** Address of a picture of the appearance in the file, or undefined if there is none. */
  protected get pictureInFile(): string | undefined {
    const { source } = this
    if (source?.originIndex === undefined) return undefined
    const { file, originIndex, objectNumber, props } = source
    return pictureAddress(source, { file, originIndex, objectNumber, rect: props.rect ?? [] })
  }

  /** Draws the appearance from the file at the field's current position. */
  private paintPicture(renderer: RendererBase): void {
    const { pictureInFile: picture, bounds } = this
    const { left, top, right, bottom } = bounds
    const [x, y, width, height] = [left, top, right - left, bottom - top].map(length => length * millimetresPerPoint)
    if (picture !== undefined) renderer.drawImage(picture, x!, y!, width!, height!)
  }

  protected abstract paintContent(renderer: RendererBase): void

  /** Whether the field is highlighted as a place to fill in. */
  protected get takesInput(): boolean {
    return this.isFillable
  }

  /** Whether the field is drawn as a circle instead of a rectangle. */
  get isRound(): boolean {
    return false
  }

  /** Layout of a text whose characters are in separate cells, otherwise undefined. */
  get textForm(): TextForm | undefined {
    return undefined
  }

  // Input

  hover(isOver: boolean): void {
    if (!this.form?.isEditing) this.form?.fieldHovered(this, isOver)
  }

  press(press: PagePress): void {
    const { page, form } = this
    if (page && this.drawing) page.document?.pageDrawings.press(page, press)
    else form?.fieldPressed(this)
  }

  drag(point: Point): void {
    const { page } = this
    if (page && this.drawing) page.document?.pageDrawings.drag(page, point)
  }

  release(point: Point, isInside: boolean): void {
    const { page, form } = this
    if (page && this.drawing) page.document?.pageDrawings.release(page, point)
    else if (isInside) form?.fieldTapped(this, point)
  }

  /** Handles a key press. Space and Enter do the same as a tap. */
  keyDown({ key, shiftKey }: KeyPress): boolean {
    const { form } = this
    if (!form || form.isEditing) return false
    if (key === 'Tab') form.focusNext(shiftKey ? -1 : 1)
    else if (key === 'Escape') form.leave()
    else if (key === ' ' || key === 'Enter') {
      const { left, top, right, bottom } = this.bounds
      form.fieldTapped(this, { x: (left + right) / 2, y: (top + bottom) / 2 })
    } else return false
    return true
  }

  /** Outline that marks a field without a cursor when it has the keyboard focus. */
  get outlines(): readonly (readonly Point[])[] | undefined {
    return this.isActive && !this.input ? [cornersOfRectangle(this.bounds)] : undefined
  }

  get input(): ContainerInput | undefined {
    return undefined
  }

  /** Runs `step`. In fields for text, everything from entering to leaving the field becomes one undo step. */
  inHeldStep<Result>(step: () => Result): Result {
    return step()
  }

  /** Whether the field receives what is typed. */
  get isActive(): boolean {
    return this.page?.document?.active.current === this
  }

  /**
   * Whether nothing has changed since an undo or redo during which the field was left. Leaving it again has no effect,
   * because a script would otherwise change something, and prevent the next undo or redo.
   */
  get isUntouched(): boolean {
    return false
  }

  activate(): void {
    this.onChanged()
  }

  deactivate(): void {
    const { pageDrawings } = this.page?.document ?? {}
    if (this.editShape && pageDrawings) leaveDrawings(pageDrawings.controller)
    this.onChanged()
    this.form?.fieldLeft(this)
  }

  /** Does nothing. Fields can only be removed while the form is edited, and are then removed with their shapes. */
  remove(): void {}

  /** Removes the field from its page. Must be called during an editing step. */
  removeFromPage(): void {
    const { page } = this
    if (page) pageObjectLists.fields.remove(page, page.objects.fields.indexOf(this))
  }
}

/** Returns the field and all its parents. If they form a cycle, each field is included only once. */
export function lineageOf(field: CPdfField): readonly CPdfField[] {
  const line = [field]
  for (let { parent } = field; parent && !line.includes(parent); { parent } = parent) line.push(parent)
  return line
}

/**
 * Whether two fields look the same. Ignores properties that are not visible, and those for which the file has several
 * appearances.
 */
function isSameLook(one: Readonly<CPdfWidgetProps>, other: Readonly<CPdfWidgetProps>): boolean {
  if (one === other) return true
  const compared = one.copy()
  const { name, parent, display, flags, actions, meta, isChecked, exportValue, topIndex } = other
  Object.assign(compared, { name, parent, display, flags, actions, meta, isChecked, exportValue, topIndex })
  return compared.isEqual(other)
}

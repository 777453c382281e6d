import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { ObjectLock } from '../../common/base/co-editing/object-lock'
import type { MemoryStream } from '../../common/base/memory-stream'
import { CFormatObjectBase } from '../../common/drawing/format/format-object-base'
import { leaveDrawings } from '../../common/drawing/control/selection'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { ContainerInput } from '../../word/blocks/container-input'
import type { KeyPress } from '../../word/blocks/text-keys'
import type { TextForm } from '../../word/text/item-contract'
import type { ControlActions } from '../../word/view/control-marks'
import type { DrawingMode, PagePress, PdfPageObject } from '../document/page-object'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import { PdfDisplay, PdfFieldFlag, type PdfFieldType } from '../module/pdf-codes'
import type { PointRect } from '../module/rendering-module'
import { drawWidgetBox, shadeFillable } from './field-appearance'
import { createEditShape, rectOfShape, updateEditShape } from './edit-shape'
import { CPdfFieldData, CPdfWidgetProps, widgetFields } from './field-props'
import type { CPdfForm } from './form'
import { formOf } from './form-of'
import { uprightBox, type UprightBox } from './widget-geometry'

const noProps = new CPdfWidgetProps().share()
const noData = new CPdfFieldData().share()

/** What the opened file has of a field. */
export interface FieldSource {
  readonly file: CPdfFile | undefined
  /** Undefined for a field that is shown nowhere itself. */
  readonly originIndex: number | undefined
  readonly objectNumber: number
  /** The file says how it looks. */
  readonly hasPicture: boolean
  /** What the file calls the state of a check box or radio button that is on. */
  readonly checkedState?: string | undefined
  /** The number of the field above it. */
  readonly parent?: number | undefined
  readonly props: Readonly<CPdfWidgetProps>
  readonly data: Readonly<CPdfFieldData>
}

/**
 * A field of a form, a place where one is shown, or both at once: so most are. A field that is shown in several places has a kid for
 * each, without a name.
 */
export abstract class CPdfField extends CFormatObjectBase<CPdfWidgetProps> implements PdfPageObject {
  abstract readonly type: PdfFieldType
  readonly isPdfField = true
  readonly layer = 'fields'
  readonly lock = new ObjectLock()
  page: CPdfPage | undefined = undefined
  /** Of a kid without a name that of the parent counts: see `holder`. `dataFields` change it. */
  data: Readonly<CPdfFieldData> = noData
  /** In the order in which they came. They follow from what the kids say of their parent. */
  readonly kids: CPdfField[] = []
  private knownParent: CPdfField | undefined = undefined
  source: FieldSource | undefined = undefined

  get fileNumbers(): readonly number[] {
    return this.source ? [this.source.objectNumber] : []
  }

  /** The picture of the page shows it. */
  protected isDrawnByFile = false
  /** The file has heard that it is not as it was. */
  private isTold = false
  isActive = false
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

  // The tree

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

  /** Whoever holds the value and all else that belongs to the field, and not to this place. */
  get holder(): CPdfField {
    return this.parent && this.props.name === undefined ? this.parent : this
  }

  get fieldData(): Readonly<CPdfFieldData> {
    return this.holder.data
  }

  /** The names from the root on, with dots between them. */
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
    // Pages that are gone keep their fields.
    return [holder, ...kids].filter(({ page }) => page !== undefined && page.index >= 0)
  }

  hasFlag(flag: (typeof PdfFieldFlag)[keyof typeof PdfFieldFlag]): boolean {
    return ((this.fieldData.flags ?? 0) & flag) !== 0
  }

  get form(): CPdfForm | undefined {
    return formOf(this.page?.document)
  }

  /** What the screens offer to fill it in with; undefined when people only write or tap. */
  get choice(): ControlActions | undefined {
    return undefined
  }

  // Changes, undo and redo included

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

  /** By which it is moved and sized while the form is edited. */
  get drawing(): GraphicObjectBase | undefined {
    if (this.form?.isEditing !== true) return undefined
    if (!this.editShape) {
      this.editShape = createEditShape(this)
      updateEditShape(this, this.editShape)
    }
    return this.editShape
  }

  /** The shape has been moved. Part of that step. */
  takeDrawing(): void {
    if (!this.editShape || !this.page) return
    widgetFields.rect.set(this, rectOfShape(this.editShape))
    if (!this.isShownByFile) this.form?.format(this)
  }

  // Where it is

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

  // What is seen

  isShown(mode: DrawingMode): boolean {
    const { display = PdfDisplay.Visible } = this.props
    if (display === PdfDisplay.Hidden) return false
    return display !== (mode === 'print' ? PdfDisplay.NoPrint : PdfDisplay.NoView)
  }

  /** It does something when it is tapped, also where nothing may be filled in. */
  get answers(): boolean {
    return !this.hasFlag(PdfFieldFlag.ReadOnly)
  }

  /** The user may change what it says. */
  get isFillable(): boolean {
    return this.answers && this.page?.document?.editor?.permits('fillForm') !== false
  }

  /** The file's own picture of it will do. */
  protected get isAsInFile(): boolean {
    const { source, props, fieldData, holder } = this
    if (!source?.hasPicture) return false
    const before = holder.source?.data ?? source.data
    return isSameLook(props, source.props) && this.showsSame(fieldData, before)
  }

  /** What the field says looks as it did. */
  protected showsSame(one: Readonly<CPdfFieldData>, other: Readonly<CPdfFieldData>): boolean {
    if (one === other) return true
    const compared = one.copy()
    const { defaultValue, actions } = other
    Object.assign(compared, { defaultValue, actions })
    return compared.isEqual(other)
  }

  /** Saving leaves its picture as it is. */
  get isShownByFile(): boolean {
    return this.isAsInFile
  }

  /** Which of the file's pictures shows it; undefined for those that have one. */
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

  /** What the pictures of the page have to show of it. */
  private tellFile(): void {
    const { source, props, isDrawnByFile, shownState } = this
    if (source?.originIndex === undefined) return
    const isUsual = isDrawnByFile && props.display === source.props.display && shownState === undefined
    if (isUsual && !this.isTold) return
    this.isTold = !isUsual
    const shown = {
      isOnScreen: isDrawnByFile && this.isShown('screen'),
      isOnPaper: isDrawnByFile && this.isShown('print'),
      state: shownState,
    }
    source.file?.showField(source.originIndex, source.objectNumber, isUsual ? undefined : shown)
  }

  /** Its text has to be laid out again, perhaps because its fonts have come. */
  onTextChanged(): void {
    if (!this.isLayingOut) this.onChanged()
  }

  /** Before it is drawn. */
  protected layOutContent(): void {}

  draw(renderer: RendererBase, mode: DrawingMode): void {
    if (!this.isShown(mode)) return
    if (!this.isDrawnByFile) this.paint(renderer)
    if (mode === 'screen' && this.drawing) return this.drawing.draw(renderer)
    if (mode === 'screen' && this.takesInput && !this.isActive) shadeFillable(this, renderer)
  }

  /** Draws it from its fields, whatever the file shows. */
  paint(renderer: RendererBase): void {
    drawWidgetBox(this, renderer)
    this.paintContent(renderer)
  }

  protected abstract paintContent(renderer: RendererBase): void

  /** It is marked as a place where something is to be filled in. */
  protected get takesInput(): boolean {
    return this.isFillable
  }

  /** It is drawn as a circle, not as a rectangle. */
  get isRound(): boolean {
    return false
  }

  /** Of texts whose characters have cells of their own. */
  get textForm(): TextForm | undefined {
    return undefined
  }

  // What is done with it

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

  /** What a tap does, the keys do too. */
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

  /** It shows no cursor: a line around it says that the keys are for it. */
  get outlines(): readonly (readonly Point[])[] | undefined {
    if (!this.isActive || this.input) return undefined
    const { left, top, right, bottom } = this.bounds
    return [
      [
        { x: left, y: top },
        { x: right, y: top },
        { x: right, y: bottom },
        { x: left, y: bottom },
      ],
    ]
  }

  get input(): ContainerInput | undefined {
    return undefined
  }

  /** What is done until somebody has written in it and left it is one undo step. */
  inHeldStep<Result>(step: () => Result): Result {
    return step()
  }

  activate(): void {
    this.isActive = true
    this.onChanged()
  }

  deactivate(): void {
    const { pageDrawings } = this.page?.document ?? {}
    if (this.editShape && pageDrawings) leaveDrawings(pageDrawings.controller)
    this.isActive = false
    this.onChanged()
    this.form?.fieldLeft(this)
  }

  /** A field is removed by whoever edits the form, never by a key. */
  remove(): void {}

  /** It leaves its page. Part of a step. */
  removeFromPage(): void {
    const { page } = this
    if (page) pageObjectLists.fields.remove(page, page.objects.fields.indexOf(this))
  }
}

/** The field and those above it. In a circle, each counts once. */
export function lineageOf(field: CPdfField): readonly CPdfField[] {
  const line = [field]
  for (let { parent } = field; parent && !line.includes(parent); { parent } = parent) line.push(parent)
  return line
}

/** But for what nobody sees, and what the file has several pictures for. */
function isSameLook(one: Readonly<CPdfWidgetProps>, other: Readonly<CPdfWidgetProps>): boolean {
  if (one === other) return true
  const compared = one.copy()
  const { name, parent, display, flags, actions, meta, isChecked, exportValue, topIndex } = other
  Object.assign(compared, { name, parent, display, flags, actions, meta, isChecked, exportValue, topIndex })
  return compared.isEqual(other)
}

import type { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { registerObjectClass } from '../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../common/base/memory-stream'
import { CInlineContainer } from '../text/containers/inline-container'
import type { TextForm } from '../text/item-contract'
import type { OpenMarks } from '../text/layout/layout-records'
import type { RunPropsRequest } from '../text/props/run-props'
import type { CShading } from '../text/props/shading-border-measure'
import type { CopyOptions } from '../text/run/run-copy'
import { textElements } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { noteBinding } from './bound-controls'
import { ControlDFH } from './control-dfh'
import { backgroundOf, CContentControlSettings, hasOneLine, type ControlWithSettings } from './control-settings'
import { formatControl, stepControlFontSize } from './control-format'
import { refusesInControl } from './control-locks'
import { ControlTyping } from './control-typing'
import { followSymbol } from './control-value'
import { followShownDay } from './list-and-date'
import { showPlaceholder } from './placeholder'
import { textFormOf } from './text-form'

/**
 * What a control surrounded in its file before it was put into a line: a single paragraph, or a cell with a single
 * paragraph.
 */
export type ControlPlace = 'block' | 'cell'

const noSettings = new CContentControlSettings().share()

/** Content control in a line: text with a certain kind of input, a lock and a placeholder. */
export class CInlineContentControl extends CInlineContainer implements ControlWithSettings {
  readonly itemKind = 'contentControl'
  readonly classNumber = ControlDFH.InlineControl
  readonly isCursorStop = true
  private ownSettings = noSettings
  /** What the control surrounded in its file. Undefined if it was already in a line there. */
  place: ControlPlace | undefined = undefined
  private ownTextForm: { readonly form: TextForm | undefined } | undefined = undefined
  private ownTyping: ControlTyping | undefined = undefined

  constructor(settings: Readonly<CContentControlSettings> = noSettings, id?: string) {
    super(id)
    this.settings = settings.share()
  }

  /** Settings of the control. They are changed with `controlFields`. */
  get settings(): Readonly<CContentControlSettings> {
    return this.ownSettings
  }

  set settings(settings: Readonly<CContentControlSettings>) {
    this.ownSettings = settings
    noteBinding(this)
  }

  createAlike(): CInlineContentControl {
    return new CInlineContentControl(this.settings)
  }

  onSettingsChanged(): void {
    this.ownTextForm = undefined
    this.onContentChanged()
  }

  get document(): object | undefined {
    return containerOf(this.paragraph?.parent)?.document
  }

  get isForm(): boolean {
    return this.settings.form !== undefined
  }

  get docPartGallery(): string | undefined {
    return this.settings.docPart?.gallery
  }

  /** Whether the control shows only its placeholder. */
  isPlaceholder(): boolean {
    return this.settings.isPlaceholderShown === true
  }

  override get textForm(): TextForm | undefined {
    return (this.ownTextForm ??= { form: textFormOf(this) }).form ?? super.textForm
  }

  override get typingRules(): ControlTyping {
    return (this.ownTyping ??= new ControlTyping(this))
  }

  /** True, because an empty control can still be filled in. */
  override get staysWhenEmpty(): boolean {
    return true
  }

  override get isSelectedWhole(): boolean {
    return this.isPlaceholder()
  }

  /** Keeps the cursor in front of a placeholder, which is replaced with typed text. */
  override correctCursorPos(): void {
    if (this.isPlaceholder() && !this.selection.isUsed) this.moveCursorToStart()
    else super.correctCursorPos()
  }

  override moveCursorToEnd(selectFromEnd = false): void {
    if (this.isPlaceholder() && !selectFromEnd) this.moveCursorToStart()
    else super.moveCursorToEnd(selectFromEnd)
  }

  get hasOneLine(): boolean {
    return hasOneLine(this.settings)
  }

  get ownBackground(): Readonly<CShading> | undefined {
    return backgroundOf(this.settings)
  }

  /** Marks the text of a form, or of a control with its own background, so that it is highlighted. */
  updateOpenMarks({ fields }: OpenMarks, edge: 'start' | 'end'): void {
    if (!this.isForm && !this.ownBackground) return
    if (edge === 'start') fields.add(this)
    else fields.delete(this)
  }

  refuses(kind: LockCheckKind, isWhole: boolean): boolean {
    return refusesInControl(this.settings, kind, isWhole)
  }

  /** Handles the Enter key if no paragraph can end here. A form accepts a line break at most. */
  addLineAtCursor(): boolean {
    return this.typingRules.addLine()
  }

  override applyRunProps(request: RunPropsRequest, toAll = false): undefined {
    formatControl(this, request, toAll, all => super.applyRunProps(request, all))
  }

  override stepFontSize(increase: boolean, toAll = false): undefined {
    stepControlFontSize(this, increase, toAll, all => super.stepFontSize(increase, all))
  }

  /**
   * Returns a copy of the control. A copied radio button is never checked, because only one button of a group can be.
   */
  override copy(options: CopyOptions): CInlineContainer | undefined {
    const copy = super.copy(options)
    const { checkBox } = this.settings
    if (!(copy instanceof CInlineContentControl) || !checkBox?.isRadioButton || !checkBox.checked) return copy
    const [settings, box] = [this.settings.copy(), checkBox.copy()]
    box.checked = false
    settings.checkBox = box.share()
    const run = new CTextRun()
    run.pr = this.content[0]?.getDirectRunProps() ?? run.pr
    run.fill(textElements(box.symbol))
    return new CInlineContentControl(settings.share()).fill([run])
  }

  override fillWithPlaceholder(): void {
    showPlaceholder(this)
  }

  override onReviewed(): void {
    followSymbol(this)
    followShownDay(this)
  }

  protected writeOwn(stream: MemoryStream): void {
    this.settings.write(stream)
  }

  protected readOwn(stream: BinaryStreamReader): void {
    this.settings = new CContentControlSettings().read(stream).share()
  }
}

registerObjectClass(ControlDFH.InlineControl, id => new CInlineContentControl(undefined, id))

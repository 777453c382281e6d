import { platform } from '../../base/platform'
import { type KeyPress, createKeyDown } from '../synthetic-keys'
import { InputContainer, type InputPlacement } from './input-container'
import { type InputKind, type InputTarget, TypedKey } from './input-target'
import { TextMirror } from './text-mirror'

/** The key number of whatever an input method takes for itself. */
const INPUT_METHOD = 229

// Input methods colour what they compose, so transparent letters would not be enough. Smaller letters would make some
// phones zoom in.
const AREA_STYLE = `position:absolute;left:0;top:0;width:100%;height:100%;box-sizing:border-box;margin:0;padding:0;
  border:none;outline:none;resize:none;overflow:hidden;white-space:pre;opacity:0;caret-color:transparent;font-size:16px;
  user-select:text;-webkit-user-select:text`

interface TextInputOptions extends Omit<InputPlacement, 'isBelowCaret'> {
  /** By default so on touch devices. */
  readonly isBelowCaret?: boolean
  /** Receives the keys of targets that don't take keys themselves. */
  readonly keyElement?: HTMLElement
  /** What the app knows about the soft keyboard. One that the user has put away comes back only with a new focus. */
  isKeyboardShown?(): boolean
}

const areaId = 'area_id'

/** The element is that into which an editor is typed. */
export function isTextInputArea(element: Element | null): boolean {
  return element?.id === areaId
}

/**
 * The editors draw their own caret and text; this hidden text area holds the focus for them, so that the phone's keyboard,
 * its corrections, dictation and input methods have something to work on.
 */
export class TextInputArea {
  private readonly area: HTMLTextAreaElement
  private readonly container: InputContainer
  private readonly mirror: TextMirror
  private readonly options: TextInputOptions
  private target: InputTarget | undefined
  private composed = ''
  /** The soft keyboard waits, as beside a panel: touches move the cursor, and only other keyboards write. */
  isKeyboardHeld = false
  /** The last letter came from a key, of a keyboard beside the phone. */
  isTypedByKeys = false
  /** The web view has begun to select by a command, not just set a selection as keyboards do. */
  private isSelecting = false

  constructor(document: Document, options: TextInputOptions) {
    this.options = options
    this.area = document.createElement('textarea')
    this.area.id = areaId
    this.area.style.cssText = AREA_STYLE
    const isBelowCaret = options.isBelowCaret ?? platform.screen.isTouch
    this.container = new InputContainer(this.area, { ...options, isBelowCaret })
    this.mirror = new TextMirror(this.area, (key, modifiers) => this.pressKey(key, modifiers))
    this.listen()
  }

  get hasFocus(): boolean {
    return this.area.ownerDocument.activeElement === this.area
  }

  /** Whoever is typed into from now on. */
  setTarget(target: InputTarget | undefined): void {
    this.target = target
    this.mirror.setTarget(target)
  }

  /** To be called when the caret or the text around it has changed for another reason than typing. */
  refresh(): void {
    this.mirror.refresh()
  }

  endComposition(): void {
    this.mirror.endComposition()
  }

  /** What is composed so far counts as typed, but the keyboard can go on with it. */
  keepComposed(): void {
    this.mirror.keepComposed()
  }

  /** One input can bring several changes: `draw` runs after the last of them, or at once when there is none. */
  drawAfterInput(draw: () => void): void {
    this.mirror.drawAfterInput(draw)
  }

  /**
   * Takes or leaves the focus as the target needs it now. Web views open the soft keyboard only while they handle the
   * touch itself, so this has to be called from there.
   */
  focusAsNeeded(): void {
    this.focusFor(this.target?.inputKind() ?? 'none')
  }

  /** For keys of an external keyboard, which also scroll what cannot be edited. */
  focusInput(): void {
    const kind = this.target?.inputKind() ?? 'none'
    this.focusFor(kind === 'none' ? 'keys' : kind)
  }

  /** Opens the soft keyboard, also for a target that so far only wants keys. */
  showKeyboard(): void {
    const kind = this.target?.inputKind() ?? 'none'
    this.focusFor(kind === 'keys' ? 'text' : kind)
  }

  leave(): void {
    this.area.blur()
  }

  /** To be called when something else is edited. What takes no text needs no soft keyboard; only a touch can bring it back. */
  hideUselessKeyboard(): void {
    const kind = this.target?.inputKind() ?? 'none'
    const isTyping = this.hasFocus && this.area.inputMode !== 'none'
    if (isTyping && (kind === 'keys' || kind === 'none')) this.focusFor(kind)
  }

  createContainer(parentId?: string): void {
    this.container.create(parentId)
  }

  fitContainer(elementId: string): void {
    this.container.fit(elementId)
  }

  /** Lies over the element from now on. */
  moveInto(elementId: string): void {
    this.container.moveInto(elementId)
  }

  /** Follows the caret, whose element gives the coordinates that are left out. */
  move(x?: number, y?: number): void {
    this.container.move(x, y)
  }

  /** Presses the same key on the element that receives the editor's keys. Answers whether it was taken. */
  emulateKeyDown(press: KeyPress): boolean {
    const { keyElement } = this.options
    return (
      keyElement !== undefined && !keyElement.dispatchEvent(createKeyDown(press, this.area.ownerDocument.defaultView))
    )
  }

  private pressKey(key: TypedKey, modifiers?: Partial<KeyPress>): void {
    this.giveKey(createKeyDown({ key, keyCode: TypedKey[key], ...modifiers }, this.area.ownerDocument.defaultView))
  }

  private giveKey(event: KeyboardEvent): boolean {
    if (this.target?.keyDown) return this.target.keyDown(event)
    // The key element may stand around the area and would get the key twice.
    event.stopPropagation()
    return this.emulateKeyDown(event)
  }

  private focusFor(wanted: InputKind): void {
    const { area } = this
    const kind = this.isKeyboardHeld && wanted !== 'none' ? 'keys' : wanted
    if (kind === 'none') return area.blur()
    const isTyping = kind !== 'keys'
    const isKeyboardMissing = isTyping && !this.options.isKeyboardShown?.()
    if (area.dataset.kind !== kind || isKeyboardMissing) area.blur()
    area.dataset.kind = kind
    area.inputMode = isTyping ? 'text' : 'none'
    const help = kind === 'text' ? 'on' : 'off'
    area.autocapitalize = help
    // Some keyboards take this for a refusal of all suggestions.
    area.autocomplete = help
    area.setAttribute('autocorrect', help)
    area.spellcheck = kind === 'text'
    // Otherwise the web view would scroll the editor's own elements.
    area.focus({ preventScroll: true })
  }

  private listen(): void {
    const { area, mirror } = this
    area.addEventListener('keydown', event => this.onKeyDown(event))
    area.addEventListener('beforeinput', event => this.onBeforeInput(event))
    area.addEventListener('compositionupdate', event => (this.composed = event.data))
    area.addEventListener('input', event => {
      mirror.takeInput('isComposing' in event && event.isComposing ? this.composed : undefined)
    })
    area.addEventListener('compositionend', () => mirror.takeInput(undefined))
    area.addEventListener('focus', () => mirror.refresh())
    area.addEventListener('selectstart', () => (this.isSelecting = true))
    area.ownerDocument.addEventListener('selectionchange', () => {
      if (this.hasFocus) this.onSelectionChange()
    })
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.keyCode === INPUT_METHOD || event.key.length === 1) this.isTypedByKeys = !isWithoutPlace(event)
    if (event.isComposing || event.keyCode === INPUT_METHOD || event.key === 'Dead' || isSoftBackspace(event)) return
    let isTaken = false
    this.mirror.change(() => (isTaken = this.giveKey(event)))
    // A caret that only moved in the area would be taken for one moved by the soft keyboard.
    if (isTaken || /^(Arrow|Home|End|Page)/.test(event.key)) event.preventDefault()
  }

  /** Keyboards can select a part so long that it is everything they see. The command to select all means the document. */
  private onSelectionChange(): void {
    const { value, selectionStart, selectionEnd } = this.area
    const isAll = this.isSelecting && selectionStart === 0 && selectionEnd === value.length
    this.isSelecting = false
    if (isAll) this.command('a')
    else this.mirror.followSelection()
  }

  private onBeforeInput(event: InputEvent): void {
    const { inputType } = event
    // The area's own history knows nothing of the document's.
    const key = inputType === 'historyUndo' ? 'z' : inputType === 'historyRedo' ? 'y' : undefined
    // When a keyboard has not ended its composition, the web view would take the line feed into it.
    const isEnter = inputType === 'insertLineBreak' && this.mirror.isComposing
    if (!key && !isEnter) return
    event.preventDefault()
    if (key) return this.command(key)
    this.mirror.endComposition()
    this.mirror.change(() => this.pressKey('Enter'))
  }

  private command(key: TypedKey): void {
    this.mirror.change(() => this.pressKey(key, { ctrlKey: true }))
  }
}

/**
 * Some soft keyboards press a real key, which stands at no place of a keyboard. When it is held they soon delete whole
 * words, but only out of the area.
 */
function isSoftBackspace(event: KeyboardEvent): boolean {
  return event.key === 'Backspace' && event.isTrusted && isWithoutPlace(event)
}

/** The keys of soft keyboards stand at no place of a real one. */
function isWithoutPlace({ code }: KeyboardEvent): boolean {
  return code === '' || code === 'Unidentified'
}

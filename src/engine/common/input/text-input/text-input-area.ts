import { platform } from '../../base/platform'
import { translate } from '../../base/translate'
import { type KeyPress, createKeyDown } from '../synthetic-keys'
import { InputContainer, type InputPlacement } from './input-container'
import { type InputKind, type InputTarget, TypedKey } from './input-target'
import { TextMirror } from './text-mirror'

/** Key code of all keys that an input method handles itself. */
const INPUT_METHOD = 229

// Transparent letters are not enough to hide the text, because input methods colour what they compose. With a smaller
// font some phones would zoom in.
const AREA_STYLE = `position:absolute;left:0;top:0;width:100%;height:100%;box-sizing:border-box;margin:0;padding:0;
  border:none;outline:none;resize:none;overflow:hidden;white-space:pre;opacity:0;caret-color:transparent;font-size:16px;
  user-select:text;-webkit-user-select:text`

interface TextInputOptions extends Omit<InputPlacement, 'isBelowCaret'> {
  /** Defaults to true on touch devices. */
  readonly isBelowCaret?: boolean
  /** Element that receives the keys if the target has no keyDown(). */
  readonly keyElement?: HTMLElement
  /**
   * Returns whether the app has reported an open soft keyboard. After the user has closed it, only a new focus opens it
   * again.
   */
  isKeyboardShown?(): boolean
}

const areaId = 'area_id'

/** Whether the element is the hidden text area that receives an editor's input. */
export function isTextInputArea(element: Element | null): boolean {
  return element?.id === areaId
}

/** Returns the hidden text area of the editor in a page, or null before it is created. */
export const findTextInputArea = (document: Document): HTMLElement | null => document.getElementById(areaId)

/**
 * Hidden text area that holds the focus for an editor. The editors draw their own text and caret, but the phone's
 * keyboard, corrections, dictation and input methods need a real text field to work on.
 */
export class TextInputArea {
  private readonly area: HTMLTextAreaElement
  private readonly container: InputContainer
  private readonly mirror: TextMirror
  private readonly options: TextInputOptions
  private target: InputTarget | undefined
  private composed = ''
  /**
   * Whether the soft keyboard stays closed, for example beside an open panel. Touches then only move the cursor, and
   * only external keyboards can type.
   */
  isKeyboardHeld = false
  /** Whether the last character came from an external keyboard. */
  isTypedByKeys = false
  /**
   * Whether the next change of the selection comes from a command of the web view, such as "Select all", and not from
   * the keyboard.
   */
  private isSelecting = false

  constructor(document: Document, options: TextInputOptions) {
    this.options = options
    this.area = document.createElement('textarea')
    this.area.id = areaId
    this.area.ariaLabel = translate('Document')
    this.area.style.cssText = AREA_STYLE
    const isBelowCaret = options.isBelowCaret ?? platform.screen.isTouch
    this.container = new InputContainer(this.area, { ...options, isBelowCaret })
    this.mirror = new TextMirror(this.area, (key, modifiers) => this.pressKey(key, modifiers))
    this.listen()
  }

  get hasFocus(): boolean {
    return this.area.ownerDocument.activeElement === this.area
  }

  /** Whether text can be typed now. Otherwise, the target needs only keys, or nothing. */
  get needsKeyboard(): boolean {
    const kind = this.target?.inputKind()
    return kind === 'text' || kind === 'plain'
  }

  /** Sets the receiver of all further input. */
  setTarget(target: InputTarget | undefined): void {
    this.target = target
    this.mirror.setTarget(target)
  }

  /** Must be called when the caret or the text around it has changed for a reason other than typing. */
  refresh(): void {
    this.mirror.refresh()
  }

  endComposition(): void {
    this.mirror.endComposition()
  }

  /** Treats the text composed so far as typed, while the keyboard can continue the composition. */
  keepComposed(): void {
    this.mirror.keepComposed()
  }

  /** Runs `draw` after the last change of the current input, or at once if none is being handled. */
  drawAfterInput(draw: () => void): void {
    this.mirror.drawAfterInput(draw)
  }

  /**
   * Takes or gives up the focus, depending on what the target needs. Must be called while a touch is handled, because
   * web views open the soft keyboard only then.
   */
  focusAsNeeded(): void {
    this.focusFor(this.target?.inputKind() ?? 'none')
  }

  /** Takes the focus for an external keyboard, even if nothing can be edited, because its keys also scroll. */
  focusInput(): void {
    const kind = this.target?.inputKind() ?? 'none'
    this.focusFor(kind === 'none' ? 'keys' : kind)
  }

  /**
   * Takes the focus for an external keyboard, and leaves the soft keyboard closed. Does nothing if the target needs no
   * input.
   */
  focusForKeys(): void {
    if (this.target?.inputKind() !== 'none') this.focusFor('keys')
  }

  /** Opens the soft keyboard if the target takes any input, even if it currently needs only keys. */
  showKeyboard(): void {
    const kind = this.target?.inputKind() ?? 'none'
    this.focusFor(kind === 'keys' ? 'text' : kind)
  }

  leave(): void {
    this.area.blur()
  }

  /**
   * Closes the soft keyboard if the target takes no text. Must be called when something else is edited. Only a touch
   * can open the keyboard again.
   */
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

  /**
   * Moves the text area over the given element. It keeps the focus for the keys of an external keyboard. The soft
   * keyboard closes until the next touch.
   */
  moveInto(elementId: string): void {
    const { hasFocus } = this
    this.container.moveInto(elementId)
    // Web views take the focus away from moved elements.
    if (hasFocus && !this.hasFocus) this.focusForKeys()
  }

  /** Moves the text area to the caret. Missing coordinates are read from the caret's element. */
  move(x?: number, y?: number): void {
    this.container.move(x, y)
  }

  /** Sends a key press to the element that receives the editor's keys. Returns whether it was handled. */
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
    // The key element may contain the text area, and would then get the key twice.
    event.stopPropagation()
    return this.emulateKeyDown(event)
  }

  private focusFor(requestedKind: InputKind): void {
    const { area } = this
    const kind = this.isKeyboardHeld && requestedKind !== 'none' ? 'keys' : requestedKind
    if (kind === 'none') return area.blur()
    const isTyping = kind !== 'keys'
    const isKeyboardMissing = isTyping && !this.options.isKeyboardShown?.()
    if (area.dataset.kind !== kind || isKeyboardMissing) area.blur()
    area.dataset.kind = kind
    area.inputMode = isTyping ? 'text' : 'none'
    const help = kind === 'text' ? 'on' : 'off'
    area.autocapitalize = help
    // Some keyboards show no suggestions at all if this is "off".
    area.autocomplete = help
    area.setAttribute('autocorrect', help)
    area.spellcheck = kind === 'text'
    // Without `preventScroll` the web view would scroll the editor's own elements.
    area.focus({ preventScroll: true })
  }

  private listen(): void {
    const { area, mirror } = this
    area.addEventListener('keydown', event => this.onKeyDown(event))
    area.addEventListener('beforeinput', event => this.onBeforeInput(event))
    area.addEventListener('compositionupdate', event => (this.composed = event.data))
    area.addEventListener('input', event => {
      mirror.handleInput('isComposing' in event && event.isComposing ? this.composed : undefined)
    })
    area.addEventListener('compositionend', () => mirror.handleInput(undefined))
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
    // If the caret moved in the text area too, that would be mistaken for a move by the soft keyboard.
    if (isTaken || /^(Arrow|Home|End|Page)/.test(event.key)) event.preventDefault()
  }

  /**
   * Handles a changed selection in the text area. A "select all" command selects the whole document. A keyboard that
   * selects all text it can see selects only that text.
   */
  private onSelectionChange(): void {
    const { value, selectionStart, selectionEnd } = this.area
    const isAll = this.isSelecting && selectionStart === 0 && selectionEnd === value.length
    this.isSelecting = false
    if (isAll) this.command('a')
    else this.mirror.followSelection()
  }

  private onBeforeInput(event: InputEvent): void {
    const { inputType } = event
    // The text area's own undo history knows nothing about the document.
    const key = inputType === 'historyUndo' ? 'z' : inputType === 'historyRedo' ? 'y' : undefined
    // If a keyboard hasn't ended its composition, the web view would add the line feed to it.
    const isEnter = inputType === 'insertLineBreak' && this.mirror.isComposing
    if (!key && !isEnter) return
    event.preventDefault()
    // In other text fields, the web view undoes what was typed last, even if that was typed here.
    if (key) return this.hasFocus ? this.command(key) : undefined
    this.mirror.endComposition()
    this.mirror.change(() => this.pressKey('Enter'))
  }

  private command(key: TypedKey): void {
    this.mirror.change(() => this.pressKey(key, { ctrlKey: true }))
  }
}

/**
 * Whether Backspace comes from a soft keyboard. Such keys are left to the text area, because a held key soon deletes
 * whole words, which works only there.
 */
function isSoftBackspace(event: KeyboardEvent): boolean {
  return event.key === 'Backspace' && event.isTrusted && isWithoutPlace(event)
}

/** Whether the key has no position on a real keyboard, as keys of soft keyboards do. */
function isWithoutPlace({ code }: KeyboardEvent): boolean {
  return code === '' || code === 'Unidentified'
}

/** Dialogs of the UI kit. They accept markup, so texts are escaped here, and nowhere else. */

import { observable, runInAction } from 'mobx'
import { htmlEncode } from '../utils/markup'
import { isKitStarted, kit, startKit } from './kit'
import type { OpenPanels } from './open-panels'
import { type PhoneKeyboard, takeFocusOfDialog } from './panel-focus'

export interface Message {
  readonly title?: string
  readonly text: string
}

export interface Answer {
  readonly text: string
  readonly isBold?: boolean
  /** Whether something is lost by this answer. */
  readonly isDestructive?: boolean
}

export interface Question extends Message {
  readonly answers: readonly Answer[]
  /** Whether the answers are placed one below the other, for long texts. */
  readonly isVertical?: boolean
}

export interface TextQuestion {
  readonly title: string
  /** Initial text of the field. */
  readonly text: string
  readonly cancelText: string
  readonly confirmText: string
  /** Whether the typed text is invisible. */
  readonly isSecret?: boolean
}

export interface Dialogs {
  /** Whether a dialog is open. Observable. */
  readonly isOpen: boolean
  /** Shows a message and resolves when the user has closed it. */
  alert(message: Message, closeText: string): Promise<void>
  /** Returns the index of the chosen answer, or undefined if the user dismissed the question. */
  ask(question: Question): Promise<number | undefined>
  /** Returns the text that the user has typed, or undefined if the user cancelled. */
  askText(question: TextQuestion): Promise<string | undefined>
  /**
   * Shows groups of commands at the edge of the screen. Returns the index of the chosen group and of the command in it,
   * or undefined if the user dismissed them. Also returns undefined if another dialog is open or about to open, because
   * the user has then tapped twice.
   */
  chooseAction(groups: readonly (readonly Answer[])[]): Promise<readonly [group: number, index: number] | undefined>
}

/** Shows dialogs one at a time. Later ones wait for their turn, and each returns its own answer. */
export class KitDialogs implements Dialogs {
  private readonly openPanels: OpenPanels
  private readonly phone: PhoneKeyboard
  private lastClosed: Promise<unknown> = Promise.resolve()
  /** Number of dialogs that are open or wait for their turn. */
  private unansweredCount = 0
  private readonly isShown = observable.box(false)

  constructor(openPanels: OpenPanels, phone: PhoneKeyboard) {
    this.openPanels = openPanels
    this.phone = phone
  }

  get isOpen(): boolean {
    return this.isShown.get()
  }

  async alert(message: Message, closeText: string): Promise<void> {
    await this.ask({ ...message, answers: [{ text: closeText }] })
  }

  ask({ title = '', text, answers, isVertical = false }: Question): Promise<number | undefined> {
    return this.show(choose => {
      const dialog = kit().dialog.create({
        title: htmlEncode(title),
        text: htmlEncode(text),
        verticalButtons: isVertical,
        buttons: answers.map((answer, index) => kitButton(answer, () => choose(index))),
      })
      // The button of a message has the focus, so screen readers would leave out a text that isn't part of the name.
      dialog.$el.attr({ role: 'alertdialog', 'aria-label': [title, text].filter(Boolean).join('. ') })
      return dialog
    })
  }

  askText({ title, text, cancelText, confirmText, isSecret = false }: TextQuestion): Promise<string | undefined> {
    return this.show(choose => {
      const field = document.createElement('input')
      const dialog = kit().dialog.create({
        title: htmlEncode(title),
        content: '<div class="dialog-input-field"></div>',
        buttons: [
          { text: htmlEncode(cancelText) },
          kitButton({ text: confirmText, isBold: true }, () => choose(field.value)),
        ],
        on: { opened: () => field.select() },
      })
      field.type = isSecret ? 'password' : 'text'
      if (isSecret) field.autocomplete = 'off'
      field.className = 'dialog-input'
      field.value = text
      field.ariaLabel = title
      field.addEventListener('keydown', event => {
        if (event.key !== 'Enter') return
        // Without this call, the key would also press the button that gets the focus back.
        event.preventDefault()
        choose(field.value)
        dialog.close()
      })
      dialog.$el.attr('aria-label', title).find('.dialog-input-field').append(field)
      return dialog
    })
  }

  async chooseAction(groups: readonly (readonly Answer[])[]): Promise<readonly [number, number] | undefined> {
    if (this.unansweredCount > 0) return undefined
    return this.show(choose =>
      kit().actions.create({
        buttons: groups.map((answers, group) =>
          answers.map((answer, index) => kitButton(answer, () => choose([group, index]))),
        ),
      }),
    )
  }

  /**
   * Shows the dialog that `create` returns, as soon as no other dialog is open. Returns the user's choice when it
   * closes.
   */
  private show<Choice>(create: CreateDialog<Choice>): Promise<Choice | undefined> {
    this.unansweredCount++
    const answer = this.lastClosed.then(async () => {
      try {
        return (await this.canOpen()) ? await this.open(create) : undefined
      } finally {
        this.unansweredCount--
      }
    })
    this.lastClosed = answer.catch(() => {})
    return answer
  }

  /** Returns false if the dialog is closed before it can open, or if the UI kit can't be loaded. */
  private async canOpen(): Promise<boolean> {
    if (isKitStarted()) return true
    let isClosed = false
    const leave = this.openPanels.add(() => (isClosed = true))
    try {
      await startKit()
    } catch {
      isClosed = true
    }
    leave()
    return !isClosed
  }

  private open<Choice>(create: CreateDialog<Choice>): Promise<Choice | undefined> {
    return new Promise(resolve => {
      let chosen: Choice | undefined
      const dialog = create(choice => (chosen = choice))
      const leave = this.openPanels.add(() => dialog.close())
      let giveFocusBack: (() => void) | undefined
      dialog.on('close', () => {
        leave()
        runInAction(() => this.isShown.set(false))
        giveFocusBack?.()
        resolve(chosen)
      })
      dialog.on('closed', () => {
        // The UI kit only removes the elements of its own dialogs if they have not been destroyed.
        dialog.$el.remove()
        dialog.destroy()
      })
      runInAction(() => this.isShown.set(true))
      dialog.open()
      const [element] = dialog.$el
      if (element) giveFocusBack = takeFocusOfDialog(element, this.phone)
    })
  }
}

/** Creates a dialog. `choose` may be called more than once, and the last choice counts. */
type CreateDialog<Choice> = (choose: (choice: Choice) => void) => KitDialog

interface KitDialog {
  readonly $el: Iterable<HTMLElement> & { remove(): unknown }
  on(event: 'close' | 'closed', handler: () => void): void
  open(): unknown
  close(): unknown
  destroy(): void
}

function kitButton({ text, isBold = false, isDestructive = false }: Answer, onClick: () => void) {
  return { text: htmlEncode(text), strong: isBold, ...(isDestructive && { color: 'red' }), onClick }
}

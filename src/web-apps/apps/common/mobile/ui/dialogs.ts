/** Dialogs of the screens kit. They take markup, so the texts are escaped here, and nowhere else. */

import { observable, runInAction } from 'mobx'
import { htmlEncode } from '../utils/markup'
import { isKitStarted, kit, startKit } from './kit'
import type { OpenPanels } from './open-panels'

export interface Message {
  readonly title?: string
  readonly text: string
}

export interface Answer {
  readonly text: string
  readonly isBold?: boolean
  /** Something is lost by it. */
  readonly isDestructive?: boolean
}

export interface Question extends Message {
  readonly answers: readonly Answer[]
  /** One under the other, for long texts. */
  readonly isVertical?: boolean
}

export interface TextQuestion {
  readonly title: string
  /** Stands in the field at first. */
  readonly text: string
  readonly cancelText: string
  readonly confirmText: string
  /** Nobody sees what is typed. */
  readonly isSecret?: boolean
}

export interface Dialogs {
  /** Observable. */
  readonly isOpen: boolean
  /** Ends once the user has closed it. */
  alert(message: Message, closeText: string): Promise<void>
  /** The chosen answer's place; undefined when the question was dismissed. */
  ask(question: Question): Promise<number | undefined>
  /** Undefined when the user changed his mind. */
  askText(question: TextQuestion): Promise<string | undefined>
  /** Groups of commands at the edge of the screen; the answer is the place in group and list. */
  chooseAction(groups: readonly (readonly Answer[])[]): Promise<readonly [group: number, place: number] | undefined>
}

/** One dialog shows at a time; those asked for meanwhile wait for their turn, and each gets its answer. */
export class KitDialogs implements Dialogs {
  private readonly openPanels: OpenPanels
  private lastClosed: Promise<unknown> = Promise.resolve()
  private readonly isShown = observable.box(false)

  constructor(openPanels: OpenPanels) {
    this.openPanels = openPanels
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
        buttons: answers.map((answer, place) => kitButton(answer, () => choose(place))),
      })
      dialog.$el.attr('role', 'alertdialog')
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
      field.addEventListener('keydown', ({ key }) => {
        if (key !== 'Enter') return
        choose(field.value)
        dialog.close()
      })
      dialog.$el.find('.dialog-input-field').append(field)
      return dialog
    })
  }

  chooseAction(groups: readonly (readonly Answer[])[]): Promise<readonly [number, number] | undefined> {
    return this.show(choose =>
      kit().actions.create({
        buttons: groups.map((answers, group) =>
          answers.map((answer, place) => kitButton(answer, () => choose([group, place]))),
        ),
      }),
    )
  }

  /** Shows what `create` makes as soon as nothing else shows, and answers with what was chosen when it closes. */
  private show<Choice>(create: CreateDialog<Choice>): Promise<Choice | undefined> {
    const answer = this.lastClosed.then(async () => ((await this.canOpen()) ? this.open(create) : undefined))
    this.lastClosed = answer.catch(() => {})
    return answer
  }

  /** False when the dialog is closed before it could open, and when the kit cannot be fetched. */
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
      dialog.on('close', () => {
        leave()
        runInAction(() => this.isShown.set(false))
        resolve(chosen)
      })
      dialog.on('closed', () => {
        // The kit takes out its own dialogs only while they are not destroyed.
        dialog.$el.remove()
        dialog.destroy()
      })
      runInAction(() => this.isShown.set(true))
      dialog.open()
    })
  }
}

/** `choose` may be called more than once; the last choice counts. */
type CreateDialog<Choice> = (choose: (choice: Choice) => void) => KitDialog

interface KitDialog {
  readonly $el: { remove(): unknown }
  on(event: 'close' | 'closed', handler: () => void): void
  open(): unknown
  close(): unknown
  destroy(): void
}

function kitButton({ text, isBold = false, isDestructive = false }: Answer, onClick: () => void) {
  return { text: htmlEncode(text), strong: isBold, ...(isDestructive && { color: 'red' }), onClick }
}

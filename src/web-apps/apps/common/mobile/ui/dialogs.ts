/** Dialogs of the screens kit. They take markup, so the texts are escaped here, and nowhere else. */

import { f7 } from 'framework7-react'
import { htmlEncode } from '../utils/markup'
import type { OpenPanels } from './open-panels'

export interface Message {
  readonly title?: string
  readonly text: string
}

export interface Answer {
  readonly text: string
  readonly isBold?: boolean
}

export interface Question extends Message {
  readonly answers: readonly Answer[]
  /** One under the other, for long texts. */
  readonly isVertical?: boolean
}

export interface Dialogs {
  /** Ends once the user has closed it. */
  alert(message: Message, closeText: string): Promise<void>
  /** The chosen answer's place; undefined when the question was dismissed. */
  ask(question: Question): Promise<number | undefined>
  /** `text` stands in the field at first; undefined when the user changed his mind. */
  askText(message: Message): Promise<string | undefined>
  /** Groups of commands at the edge of the screen; the answer is the place in group and list. */
  chooseAction(groups: readonly (readonly Answer[])[]): Promise<readonly [group: number, place: number] | undefined>
}

export class KitDialogs implements Dialogs {
  private readonly panels: OpenPanels

  constructor(panels: OpenPanels) {
    this.panels = panels
  }

  async alert(message: Message, closeText: string): Promise<void> {
    await this.ask({ ...message, answers: [{ text: closeText }] })
  }

  ask({ title = '', text, answers, isVertical = false }: Question): Promise<number | undefined> {
    return new Promise(resolve => {
      let chosen: number | undefined
      const dialog = f7.dialog.create({
        title: htmlEncode(title),
        text: htmlEncode(text),
        verticalButtons: isVertical,
        buttons: answers.map(({ text, isBold = false }, place) => ({
          text: htmlEncode(text),
          strong: isBold,
          onClick: () => (chosen = place),
        })),
        on: {
          closed() {
            leave()
            dialog.destroy()
            resolve(chosen)
          },
        },
      })
      dialog.$el.attr('role', 'alertdialog')
      const leave = this.panels.opened(() => dialog.close())
      dialog.open()
    })
  }

  askText({ title = '', text }: Message): Promise<string | undefined> {
    return new Promise(resolve => {
      let entered: string | undefined
      const dialog = f7.dialog.prompt('', htmlEncode(title), value => (entered = value))
      const input = dialog.$el.find('input')
      input.val(text)
      const leave = this.panels.opened(() => dialog.close())
      dialog.on('closed', () => {
        leave()
        resolve(entered)
      })
    })
  }

  chooseAction(groups: readonly (readonly Answer[])[]): Promise<readonly [number, number] | undefined> {
    return new Promise(resolve => {
      let chosen: readonly [number, number] | undefined
      const sheet = f7.actions.create({
        buttons: groups.map((answers, group) =>
          answers.map(({ text, isBold = false }, place) => ({
            text: htmlEncode(text),
            strong: isBold,
            onClick: () => (chosen = [group, place]),
          })),
        ),
        on: {
          closed() {
            leave()
            sheet.destroy()
            resolve(chosen)
          },
        },
      })
      const leave = this.panels.opened(() => sheet.close())
      sheet.open()
    })
  }
}

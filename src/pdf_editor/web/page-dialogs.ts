/** Questions, notices and "busy" messages. Their texts are never interpreted as markup. */

import { textOf } from './page-texts'

/**
 * Asks the user to choose one of the buttons, and returns its `answer`. Returns undefined if the dialog was closed in
 * another way. The Enter key chooses the first button.
 */
export function askChoice<Answer>(
  question: string,
  buttons: readonly { label: string; answer: Answer }[],
  content: readonly HTMLElement[] = [],
): Promise<Answer | undefined> {
  const dialog = document.createElement('dialog')
  const form = document.createElement('form')
  form.method = 'dialog'
  const heading = document.createElement('h2')
  heading.textContent = question
  const row = document.createElement('div')
  row.className = 'dialogButtons'
  for (const [index, { label }] of buttons.entries()) {
    const button = document.createElement('button')
    button.textContent = label
    button.value = String(index)
    row.append(button)
  }
  form.append(heading, ...content, row)
  dialog.className = 'question'
  dialog.append(form)
  // Keys pressed in the dialog must not reach the annotation behind it.
  dialog.addEventListener('keydown', event => event.stopPropagation())
  document.body.append(dialog)
  dialog.showModal()
  form.querySelector('input')?.select()
  return new Promise(resolve => {
    dialog.addEventListener('close', () => {
      dialog.remove()
      resolve(dialog.returnValue === '' ? undefined : buttons[Number(dialog.returnValue)]?.answer)
    })
  })
}

interface TextQuestion {
  hint?: string
  value?: string
  type?: 'text' | 'password' | 'number'
}

/** Asks for a text, which may be empty. Returns undefined if the user cancels. */
export async function askText(question: string, options: TextQuestion = {}): Promise<string | undefined> {
  const input = document.createElement('input')
  Object.assign(input, { type: options.type ?? 'text', value: options.value ?? '', ariaLabel: question })
  const isGiven = await askChoice(
    question,
    [
      { label: textOf('confirm'), answer: true },
      { label: textOf('cancel'), answer: false },
    ],
    options.hint === undefined ? [input] : [input, paragraph(options.hint)],
  )
  return isGiven ? input.value : undefined
}

const NOTICE_MS = 4000
let noticeTimer: ReturnType<typeof setTimeout> | undefined

/** Shows a text for a few seconds. */
export function showNotice(text: string): void {
  const notice = document.querySelector<HTMLElement>('#notice')
  if (!notice) return
  notice.textContent = text
  notice.hidden = false
  clearTimeout(noticeTimer)
  noticeTimer = setTimeout(() => (notice.hidden = true), NOTICE_MS)
}

/** Hides all "busy" messages except the last one. */
function showLastBusyMessage(): void {
  const signs = [...document.querySelectorAll<HTMLElement>('.busy')]
  for (const sign of signs) sign.hidden = sign !== signs.at(-1)
}

/** Shows `text` until `work` has succeeded or failed. The page can still be used during that time. */
export async function showWhile<Result>(text: string, work: Promise<Result>): Promise<Result> {
  const sign = paragraph(text)
  sign.className = 'busy'
  sign.role = 'status'
  document.body.append(sign)
  showLastBusyMessage()
  try {
    return await work
  } finally {
    sign.remove()
    showLastBusyMessage()
  }
}

function paragraph(text: string): HTMLElement {
  const element = document.createElement('p')
  element.textContent = text
  return element
}

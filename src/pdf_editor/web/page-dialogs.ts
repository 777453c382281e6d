/** Questions, notices and the sign that something takes time. All texts are set as text. */

import { textOf } from './page-texts'

/**
 * Answers what belongs to the button that the user chose; undefined when the question was left without one.
 * @param buttons the first one is the main one, which the enter key chooses too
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
  // Keys mean the dialog and not the annotation behind it.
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

/** Answers the text that the user gave, which may be empty; undefined when the user gave up. */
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

/** Shows `text` for a moment. */
export function showNotice(text: string): void {
  const notice = document.querySelector<HTMLElement>('#notice')
  if (!notice) return
  notice.textContent = text
  notice.hidden = false
  clearTimeout(noticeTimer)
  noticeTimer = setTimeout(() => (notice.hidden = true), NOTICE_MS)
}

/** Of several signs that something takes time, the last one is seen. */
function showLastSign(): void {
  const signs = [...document.querySelectorAll<HTMLElement>('.busy')]
  for (const sign of signs) sign.hidden = sign !== signs.at(-1)
}

/** Shows `text` until `work` is done, in whatever way. The page can be used meanwhile. */
export async function showWhile<Result>(text: string, work: Promise<Result>): Promise<Result> {
  const sign = paragraph(text)
  sign.className = 'busy'
  sign.role = 'status'
  document.body.append(sign)
  showLastSign()
  try {
    return await work
  } finally {
    sign.remove()
    showLastSign()
  }
}

function paragraph(text: string): HTMLElement {
  const element = document.createElement('p')
  element.textContent = text
  return element
}

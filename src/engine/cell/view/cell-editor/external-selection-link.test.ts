/*
 * Stands in for both the host's channel and the page: sent messages collect in an array, and the
 * captured listener delivers answers. An answer reaches the open editor only at the next
 * visibility event.
 */
import { expect, test } from 'vitest'
import { TestUser } from '../book/book-view.test-model'
import { type ExternalSelectionMessage, registerExternalSelectionChannel } from './external-selection-link'

test('a formula is sent to another window and returns with the cells that were picked there', () => {
  const sent: ExternalSelectionMessage[] = []
  let receive: (message: unknown) => void = () => {}
  registerExternalSelectionChannel({
    documentId: '1',
    documentName: 'Costs',
    getPath: () => null,
    send: message => sent.push(message),
    listen(listener) {
      receive = listener
      return () => {}
    },
  })
  const user = new TestUser()
  const page = Object.assign(new EventTarget(), { hidden: false, defaultView: null })
  user.view.selectionLink.initLink(page)
  user.type('=AND(')
  expect(sent.at(-1)).toMatchObject({ formulaText: 'AND(', caret: 5, selectionBegin: -1, sheetName: 'Sheet1' })
  // The caret counts the "=", so 17 is the end of the 16 characters in `formulaText`.
  const answer = { ...sent.at(-1)!, id: '2', formulaText: 'AND([1]Sheet1!A1', caret: 17 }
  const show = (): string => {
    page.dispatchEvent(new Event('visibilitychange'))
    return user.view.cellEditor.text
  }
  // Rejected messages leave the sent one as the last, so the event writes "=AND(" back.
  for (const wrong of [null, 'x', { ...answer, caret: '17' }, { ...answer, type: 'other' }]) receive(wrong)
  expect(show()).toBe('=AND(')
  receive(answer)
  expect(show()).toBe('=AND([1]Sheet1!A1')
  expect(user.textOf('A1')).toBe('')
  user.view.remove()
  // The channel is shared by the whole module and would outlive this test.
  registerExternalSelectionChannel(undefined)
})

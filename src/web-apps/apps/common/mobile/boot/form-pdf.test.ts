/*
 * Checks how form files are recognized from their text, how little of a file is loaded for this,
 * and which messages of the host start a check. Requests and windows are simulated, so the tests
 * run without a network or a real frame.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { checkExtendedPDF, isExtendedPDFFile, listenForFormCheck } from './form-pdf'

const head = '%PDF-1.7\n%\xCD\xCA\xD2\xA9\r1 0 obj\n<<\n'
/**
 * After the signature, three characters are skipped. The rest, "234 567 >>…", splits at its spaces
 * into three parts, and more than two are required.
 */
const form = `${head}/Type /Meta DOZIZUZEDUZIDI/1 234 567 >>\nstream\r\nabc`

// Each negative case breaks one condition of the form above. With a single field, for example, the
// rest after the skipped characters contains no space and stays one part.
test.each([
  ['a form', form, true],
  ['an empty file', '', false],
  ['a file without the marker', form.replace('\xCD', '?'), false],
  ['a file with another first object', form.replace('1 0 obj', '2 0 obj'), false],
  ['a signature inside the stream', `${head}stream\r\nDOZIZUZEDUZIDI/1 234 567 `, false],
  ['a single field after the signature', `${head}DOZIZUZEDUZIDI/1 234\nstream\r\n`, false],
  ['a file without a stream', form.replace('\r\n', '\n'), false],
])('checks whether a file is a form: %s', (_name, text, isForm) => {
  expect(isExtendedPDFFile(text)).toBe(isForm)
})

afterEach(() => vi.unstubAllGlobals())

/** Simulates requests that receive `text` in pieces of 60,000 characters, until they are aborted or complete. */
function stubRequests(text: string) {
  const requests: { address: string; range: string; received: number }[] = []
  class Request {
    responseText = ''
    onprogress?: () => void
    onloadend?: () => void
    private aborted = false
    private readonly record = { address: '', range: '', received: 0 }
    open(_method: string, address: string) {
      this.record.address = address
    }
    setRequestHeader(_name: string, value: string) {
      this.record.range = value
    }
    overrideMimeType() {}
    /**
     * Like a real request, this clears the text and reports the end at once. The code under test
     * must therefore read the text before aborting, and must ignore the nested call of
     * `onloadend`.
     */
    abort() {
      this.aborted = true
      this.responseText = ''
      this.onloadend?.()
    }
    send() {
      requests.push(this.record)
      // The first piece, with 60,000 characters, is below the limit of 100,000. The second reaches
      // 120,000, which triggers the answer and the abort that ends this loop.
      for (let end = 60_000; !this.aborted && this.record.received < text.length; end += 60_000) {
        this.responseText = text.slice(0, end)
        this.record.received = this.responseText.length
        this.onprogress?.()
      }
      if (!this.aborted) this.onloadend?.()
    }
  }
  vi.stubGlobal('XMLHttpRequest', Request)
  return requests
}

// The trailing spaces make the file far longer than the limit, so loading it completely would show
// up in `received`.
test('only the beginning of the file is loaded, from the direct address if there is one', () => {
  const requests = stubRequests(form + ' '.repeat(1_000_000))
  const answers: boolean[] = []
  checkExtendedPDF({ url: 'a.pdf', directUrl: 'b.pdf' }, isForm => answers.push(isForm))
  expect(answers).toEqual([true])
  expect(requests).toEqual([{ address: 'b.pdf', range: 'bytes=0-100000', received: 120_000 }])
})

// A page opened from disk sends its messages with the origin "null", so the expected and the
// received origin differ in the second row.
test.each([
  ['https://host.test', 'https://host.test'],
  ['file://', 'null'],
])('only the first check requested by the host at %s is performed', (parentOrigin, hostOrigin) => {
  const listeners = new Set<(event: MessageEvent) => void>()
  const parent = {}
  const page = {
    parent,
    location: { origin: 'https://frame.test' } as Location,
    addEventListener: (_type: string, listener: (event: MessageEvent) => void) => listeners.add(listener),
    removeEventListener: (_type: string, listener: (event: MessageEvent) => void) => listeners.delete(listener),
  } as unknown as Window
  const checked: unknown[] = []
  listenForFormCheck(page, parentOrigin, document => checked.push(document))
  const send = (origin: string, data: unknown, source: unknown = parent) => {
    for (const listener of listeners) listener({ origin, data, source } as MessageEvent)
  }
  const ask = (url: string) => JSON.stringify({ command: 'checkParams', data: { url } })

  send('https://elsewhere.test', ask('foreign'))
  // The origin "null" isn't enough by itself: the message must also come from the parent window.
  send('null', ask('foreign'), {})
  // The last entry has the right command but is an object. Here only text is accepted, unlike in
  // the gateway.
  for (const data of [null, 7, 'no JSON', 'null', '{"command":"init"}', { command: 'checkParams' }]) {
    send(hostOrigin, data)
  }
  expect(checked).toEqual([])

  send(hostOrigin, ask('first'))
  // The first valid command has removed the listener, so this one reaches nobody.
  send(hostOrigin, ask('second'))
  expect(checked).toEqual([{ url: 'first' }])
})

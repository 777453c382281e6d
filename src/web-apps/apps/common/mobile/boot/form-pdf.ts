/** Detects from the first bytes of a PDF file whether it is one of the engine's own forms. */
import { comesFrom, parseMessage } from './window-messages'

/** Number of bytes that are loaded. They contain the form's signature, which is at the beginning of the file. */
const PREFIX_LENGTH = 100_000

const MARKER = '%\xCD\xCA\xD2\xA9\r'
const FIRST_OBJECT = '1 0 obj\n<<\n'
const STREAM = 'stream\r\n'
const SIGNATURE = 'DOZIZUZEDUZIDI'

/**
 * Whether a PDF file is one of the engine's own forms. `text` contains the first bytes of the file, with one character
 * for each byte.
 */
export function isExtendedPDFFile(text: string): boolean {
  const marker = text.indexOf(MARKER)
  if (marker < 0 || !text.startsWith(FIRST_OBJECT, marker + MARKER.length)) return false
  const head = text.slice(marker + MARKER.length + FIRST_OBJECT.length)
  const stream = head.indexOf(STREAM)
  const signature = head.indexOf(SIGNATURE)
  if (stream < 0 || signature < 0 || stream < signature) return false
  // The signature is followed by three characters and two fields, each of which ends with a space.
  return head.slice(signature + SIGNATURE.length + 3).split(' ').length > 2
}

/**
 * Loads the beginning of a file. `callback` is called once, as soon as `limit` bytes have arrived or the request has
 * ended.
 */
function downloadPartialy(
  address: string,
  limit: number,
  data: string | undefined,
  callback: (text: string) => void,
): void {
  const request = new XMLHttpRequest()
  let answered = false
  const answer = () => {
    if (answered) return
    answered = true
    const text = request.responseText
    request.abort()
    callback(text)
  }
  request.open(data === undefined ? 'GET' : 'POST', address)
  request.setRequestHeader('Range', `bytes=0-${limit}`)
  request.overrideMimeType('text/plain; charset=iso-8859-1')
  request.onprogress = () => {
    if (request.responseText.length >= limit) answer()
  }
  request.onloadend = answer
  request.send(data)
}

/** Document data of the command "checkParams". */
interface CheckedDocument {
  readonly url?: string
  readonly directUrl?: string
  readonly key?: string
  readonly token?: string
}

export function checkExtendedPDF({ directUrl, url }: CheckedDocument, start: (isForm: boolean) => void): void {
  const address = directUrl || url
  if (!address) start(false)
  else downloadPartialy(address, PREFIX_LENGTH, undefined, text => start(isExtendedPDFFile(text)))
}

/** Waits for the host's command "checkParams" and calls `check` for the first one. */
export function listenForFormCheck(
  page: Pick<Window, 'addEventListener' | 'removeEventListener' | 'location' | 'parent'>,
  parentOrigin: string,
  check: (document: CheckedDocument) => void,
): void {
  page.addEventListener('message', function onMessage(event: MessageEvent<unknown>): void {
    if (![parentOrigin, page.location.origin].some(expected => comesFrom(event, expected, page.parent))) return
    const message = parseMessage(event.data)
    if (message?.command !== 'checkParams') return
    page.removeEventListener('message', onMessage)
    check(message.data ?? {})
  })
}

/** Main script of the page on which the app opens PDF files. It connects all parts, and runs after `page-start`. */

import { preventPageSwipes } from '../../engine/common/input/page-swipes'
import { stayAboveKeyboard } from './above-keyboard'
import { AnnotationMode, AnnotationModes, lockInkScroll } from './annotation-modes'
import { connectAnnotationOptions } from './annotation-options'
import { DocumentChanges } from './document-changes'
import { keepFetchingParts } from './document-parts'
import { connectFindBar } from './find-bar'
import { keepFieldFocus } from './field-focus'
import { connectFingerHighlight } from './finger-highlight'
import { connectInsertMenu } from './insert-menu'
import { keepLargePicturesBelow } from './large-pictures'
import { askChoice, askText, showWhile } from './page-dialogs'
import { elementById, onTap } from './page-elements'
import { FormScripts } from './form-scripts'
import { createPageFunctions } from './page-functions'
import { showFailure, showPageState } from './page-state'
import { type TextKey, textOf, translatePage } from './page-texts'
import { PdfBridge, SCRIPT_ERROR } from './pdf-bridge'
import { core } from './pdf-library'
import { DocumentSaver } from './save-document'
import { connectMenus, connectToolbar } from './toolbar'
import { reportAnnotationMode, reportPageReady } from './usage-reports'
import { PasswordRefusedError, ViewerApp } from './viewer-app'

/**
 * Longest time to wait for a document to close. If the library hangs, the user must still be able to leave the page.
 */
const MAX_CLOSING_MS = 1000

const parameters = new URLSearchParams(location.search)
/**
 * `page-start` sets both on `window`, so it has to run before this script.
 */
const { mirvale_debug: debug, Mirvale_appChannel: channel } = window
const bridge = new PdfBridge({ debug })

// Comes before the first use of `textOf`, which would otherwise answer in English. An empty `lang`
// also falls back to the browser's language.
translatePage(parameters.get('lang') || navigator.language)
showPageState('opening')
connectMenus()
const pages = elementById('viewerContainer', HTMLDivElement)
const app = new ViewerApp(pages)
const modes = new AnnotationModes(app)
/**
 * Has to follow the creation of `app`, which the function uses. The saver later needs the result.
 */
const scripts = connectFormScripts()
// This defines `js_closeEditor`, by which `page-start` recognizes that this script has run. If a
// line above throws, for example because an element is missing, `page-start` shows its failure
// message instead.
Object.assign(window, createPageFunctions(app))

/** Undefined until a document is open. */
let saver: DocumentSaver | undefined
/** Undefined until a document is open. */
let changes: DocumentChanges | undefined
/**
 * Set once by `leave` and never reset. It stops a second `leave`, and keeps the aborted opening of
 * a document from being shown as a failure.
 */
let isLeaving = false

connectToolbar(app, modes)
connectAnnotationOptions(app)
connectFingerHighlight(app)
keepFieldFocus(app)
connectFindBar(app)
keepLargePicturesBelow(app)
app.eventBus.on('pagesinit', () => {
  followChanges()
  showPageState('reading')
})
app.eventBus.on('documentloaded', () => {
  bridge.reportReady()
  reportPageReady(bridge, location.search)
})
app.eventBus.on('annotationeditormodechanged', (event: { mode: number }) => {
  reportAnnotationMode(bridge, event.mode)
  lockInkScroll(pages, channel, event.mode === AnnotationMode.ink)
  // The library doesn't report that the last change of an annotation in the file was undone.
  if (event.mode === AnnotationMode.none) changes?.check()
})
// The app triggers this through `js_closeEditor`, and it leaves without a question. The exit
// button goes through `askAndLeave` instead.
app.eventBus.on('editor_exit', leave)
app.eventBus.on('download', () => saver?.saveOrDownload())
onTap('editorExit', askAndLeave)
// Uses the same event as the app's `js_startDownload`, so both ways of saving end in
// `saveOrDownload`.
onTap('editorSave', () => app.eventBus.dispatch('download', { source: window }))
onTap('sharePdf', () => saver?.saveAndSend('share'))
onTap('shareAsImg', () => saver?.saveAndSend('shareasimg'))
onTap('printFile', () => saver?.saveAndSend('print'))
connectInsertMenu(app, modes)
stayAboveKeyboard(pages)
preventPageSwipes(document)
onTap('tryAgain', () => location.reload())
keepFetchingParts()
// Opening comes last, so that the listeners above are in place when the document's events arrive.
await showWhile(textOf('opening'), openDocument(parameters.get('file') ?? ''))

/**
 * Creates `changes` and `saver` for the open document. Until then both are undefined, and the
 * buttons that use `saver` do nothing.
 */
function followChanges(): void {
  if (!app.document) return
  const storage = app.document.annotationStorage
  const saveButton = elementById('editorSave', HTMLButtonElement)
  // The app is told only when there are changes, not when they are gone. The button and the unload
  // guard follow both directions.
  changes = new DocumentChanges(app.document, isChanged => {
    guardUnloading(isChanged)
    saveButton.hidden = !isChanged
    if (isChanged) bridge.reportChanged()
  })
  changes.watchWriting(pages)
  if (app.annotations) changes.watchCommands(app.annotations)
  const { title } = document
  // The title is read once beforehand, so repeated calls don't pile up stars: "Form" becomes "*
  // Form", and null brings "Form" back.
  Object.assign(storage, {
    onAnnotationEditor: (kind: string | null) => (document.title = kind === null ? title : `* ${title}`),
  })
  const finishOpenAnnotations = () => modes.finishSoFar()
  saver = new DocumentSaver(app.document, { app, bridge, changes, scripts, finishOpenAnnotations, debug })
}

/**
 * Passing the same function each time matters: adding it twice still registers it once, and
 * removing it finds it.
 */
function guardUnloading(isGuarded: boolean): void {
  if (isGuarded) window.addEventListener('beforeunload', askBeforeLeaving)
  else window.removeEventListener('beforeunload', askBeforeLeaving)
}

function askBeforeLeaving(event: BeforeUnloadEvent): void {
  event.preventDefault()
  // Web views before Chromium 119 read only this property.
  event.returnValue = true
}

async function askAndLeave(): Promise<void> {
  // Comes before the check, so that text still being written counts as a change.
  modes.finishOpenAnnotations()
  if (changes?.check()) {
    const answer = await askChoice<'save' | 'leave' | 'stay'>(textOf('unsavedChanges'), [
      { label: textOf('save'), answer: 'save' },
      { label: textOf('leaveWithoutSaving'), answer: 'leave' },
      { label: textOf('stay'), answer: 'stay' },
    ])
    // Saving leads on only if the app received the file; a failed save keeps the user on the page.
    // Any answer other than 'save' or 'leave' also stays.
    if (answer === 'save' ? !(await saver?.save()) : answer !== 'leave') return
  }
  await leave()
}

async function leave(): Promise<void> {
  if (isLeaving) return
  isLeaving = true
  // A running save may finish first. Only then is the unload guard removed, so the browser doesn't
  // ask when the app closes the page.
  await saver?.whenIdle()
  guardUnloading(false)
  try {
    // Goes on after 1000 ms at the latest. `finally` reports the closing even if `app.close`
    // fails.
    await Promise.race([app.close(), new Promise(resolve => setTimeout(resolve, MAX_CLOSING_MS))])
  } finally {
    bridge.reportClosed()
  }
}

function connectFormScripts(): FormScripts {
  const button = elementById('formScripts', HTMLButtonElement)
  const formScripts = new FormScripts(app.viewer, areRunning => (button.ariaChecked = String(areRunning)))
  app.eventBus.on('pagesinit', async () => {
    // The menu entries for form scripts stay as they are unless the document contains scripts.
    if (!(await app.document?.hasJSActions())) return
    for (const element of document.querySelectorAll<HTMLElement>('.formScripts')) element.hidden = false
  })
  onTap('formScripts', () => app.document && formScripts.toggle(app.document))
  return formScripts
}

async function openDocument(address: string): Promise<void> {
  try {
    if (address === '') throw new Error('The page address names no file')
    // A relative address is resolved against the page's own. The first question asks for the
    // password; after a wrong one, `isRetry` selects the other text.
    await app.open(new URL(address, location.href).href, isRetry =>
      askText(textOf(isRetry ? 'wrongPassword' : 'password'), { type: 'password' }),
    )
  } catch (error) {
    // Closing the page also aborts the opening of a document.
    if (!isLeaving) handleFailure(error)
  }
}

function handleFailure(error: unknown): void {
  const reason = failureText(error)
  showFailure(reason)
  // Comes after `showFailure`, which changes `hidden` on elements with `data-in`. Loading a
  // damaged file again wouldn't help, so there is no button for it.
  elementById('tryAgain', HTMLButtonElement).hidden = reason === 'damagedFile'
  if (error instanceof PasswordRefusedError) return
  // The library's own message can contain the address of the document, including access tokens.
  const report = error instanceof core.ResponseException ? `${error.name} ${error.status}` : String(error)
  bridge.reportError(SCRIPT_ERROR, report)
}

/**
 * The first match wins. A response error that isn't `missing` reaches the last line, where the
 * connection decides: online gives 'unreadableFile', offline 'noConnection'.
 */
function failureText(error: unknown): TextKey {
  if (error instanceof PasswordRefusedError) return 'lockedFile'
  if (error instanceof core.InvalidPDFException) return 'damagedFile'
  if (error instanceof core.ResponseException && error.missing) return 'missingFile'
  return navigator.onLine ? 'unreadableFile' : 'noConnection'
}

/** Opens PDF files in the viewer. */
import { runWithCode } from '../../common/base/needs-code'
import { objectRegistry } from '../../common/base/object-registry'
import { isLoadingFonts } from '../../common/libfont/font-loader'
import { registerEmbeddedFonts } from '../../common/libfont/font-registry'
import { setFontSettings } from '../../common/libfont/font-settings'
import { type CPdfFile, openPdfFile } from '../file/pdf-file'
import { loadCharacterMap } from './character-map'
import type { CreateModule } from './module-loading'
import { supplyFonts } from './missing-fonts'
import type { CPdfViewer } from './pdf-viewer'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when a file has been opened, but only in the desktop app. */
    zyl_onDocumentPassword: [hasPassword: boolean]
  }
}

/**
 * Delay before the user is asked for a password, in ms. The screens may still be busy because the file has just been
 * opened.
 */
const passwordDelay = 100
/** Folder of the character map, relative to the address of the web page. */
const characterMapFolder = '../../../../engine/pdf/src/engine/'

/**
 * Opens a file and shows it. If it has a password, this waits until the user has entered it. Throws an error if the
 * file can't be opened.
 */
export async function openFile(
  viewer: CPdfViewer,
  create: CreateModule,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<void> {
  const file = openPdfFile(bytes, create())
  if (!file) throw new Error('The PDF file can not be opened')
  supplyFonts(file)
  const hasPassword = file.isPasswordNeeded
  if (hasPassword) {
    const isOpened = viewer.waitForPassword(file)
    setTimeout(() => file.isPasswordNeeded && viewer.raise('onNeedPassword', false), passwordDelay)
    await isOpened
    // The viewer has closed this file before the user entered the password.
    if (file.isPasswordNeeded) return
  }
  if (Reflect.has(globalThis, 'ZylDesktopEditor')) viewer.editor.raise('zyl_onDocumentPassword', hasPassword)
  const hasObjects = await setupOpenedFile(viewer, file)
  await loadCharacterMap(file, characterMapFolder)
  viewer.show(file)
  if (hasObjects) await waitForFonts()
  viewer.raise('onFileOpened')
  viewer.raise('onPagesCount', file.pages.length)
  viewer.raise('onCurrentPageChanged', 0)
  viewer.raise('onStructure', viewer.outline)
}

/** Loads the fields and annotations of the file, and returns whether there are any. */
async function setupOpenedFile({ editor }: CPdfViewer, file: CPdfFile): Promise<boolean> {
  const { module } = file
  // Fields and annotations that can't be read stay in the file. Its pages can still be shown.
  const objects = await file.readObjects().catch((cause: unknown) => {
    editor.raise('zyl_onInternalFailure', cause)
    return undefined
  })
  registerEmbeddedFonts([...module.getInteractiveFormsStandardFonts(), ...module.getInteractiveFormsEmbeddedFonts()])
  setFontSettings({ fontFileProvider: name => module.getFontByID(name) })
  await runWithCode(() => objectRegistry.whileLoading(() => editor.document.open(file, objects)))
  return objects !== undefined
}

/** Waits until the fonts of the texts on the pages are loaded. The texts request them before the next frame. */
async function waitForFonts(): Promise<void> {
  do await new Promise<void>(done => setTimeout(done))
  while (isLoadingFonts())
}

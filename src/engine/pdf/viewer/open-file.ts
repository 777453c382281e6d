/** How a file comes onto the screen. */
import { runWithCode } from '../../common/base/needs-code'
import { objectRegistry } from '../../common/base/object-registry'
import { isLoadingFonts } from '../../common/libfont/font-loader'
import { registerEmbeddedFonts } from '../../common/libfont/font-registry'
import { setFontSettings } from '../../common/libfont/font-settings'
import { type CPdfFile, openPdfFile } from '../file/pdf-file'
import { loadCharacterMap } from './character-map'
import type { CreateModule } from './module-loading'
import type { CPdfViewer } from './pdf-viewer'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Only on desktops: whether the file that was opened has a password. */
    zyl_onDocumentPassword: [hasPassword: boolean]
  }
}

/** In ms: the file has just been opened, and the screens may still be busy with that. */
const passwordDelay = 100
/** From the page to where the map lies beside the engine. */
const characterMapFolder = '../../../../engine/pdf/src/engine/'

/** Fails when the bytes can't be opened. */
export async function openFile(
  viewer: CPdfViewer,
  create: CreateModule,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<void> {
  const file = openPdfFile(bytes, create())
  if (!file) throw new Error('The PDF file can not be opened')
  const hasPassword = file.isPasswordNeeded
  if (hasPassword) {
    const isOpened = viewer.waitForPassword(file)
    setTimeout(() => file.isPasswordNeeded && viewer.raise('onNeedPassword', false), passwordDelay)
    await isOpened
    // Another file has taken its place.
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

/** Answers whether anything stands on the pages besides their pictures. */
async function setupOpenedFile({ editor }: CPdfViewer, file: CPdfFile): Promise<boolean> {
  const { module } = file
  // What can't be read of fields and annotations stays in the file, whose pages can be read all the same.
  const objects = await file.readObjects().catch((cause: unknown) => {
    editor.raise('zyl_onInternalFailure', cause)
    return undefined
  })
  registerEmbeddedFonts([...module.getInteractiveFormsStandardFonts(), ...module.getInteractiveFormsEmbeddedFonts()])
  setFontSettings({ fontFileProvider: name => module.getFontByID(name) })
  await runWithCode(() => objectRegistry.whileLoading(() => editor.document.open(file, objects)))
  return objects !== undefined
}

/** The texts on the pages need their fonts, and ask for them before the next frame. */
async function waitForFonts(): Promise<void> {
  do await new Promise<void>(done => setTimeout(done))
  while (isLoadingFonts())
}

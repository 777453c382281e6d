import type { MirvaleExt } from './editor-frame'
import { hostSettings } from './host-settings'
import { type NativeBridge, createNativeBridge } from './native-bridge'
import { shareableParameters } from './shareable-text'

/** Data of the host page about its app and editor. The editor frame reads it through a global of the page. */
export class AppInfo {
  /** Version of the host page's scripts. */
  readonly ver = 105
  /** Version folder of the fonts and interface texts. */
  readonly assetsVer = 'v104'
  /** Parameters of the page address. If a name is repeated, the last value counts. */
  readonly queryParams: ReadonlyMap<string, string>
  /** "android", "ios", or anything else if there is no native part. */
  readonly env: string
  /** "word", "cell", "slide" or "pdf". Empty if the page address doesn't contain the type. */
  readonly documentType: string
  readonly debug: boolean
  /** Truthy if the app only shows documents. Set by the app. */
  preview: unknown = null

  /** Address of the document. It is set before the frame loads, so that the frame can fetch the document at once. */
  documentAddress = ''

  /** Window of the editor frame. Null until the frame is ready. */
  editorWin: Window | null = null
  /** Document of the editor frame. Null until the frame is ready. */
  editorDoc: Document | null = null
  /** Extension object in the editor frame. Null until the frame is ready. */
  mirvaleExt: MirvaleExt | null = null

  readonly bridge: NativeBridge
  #isInGlobal: unknown

  /** @param search query of the page address, from its "?" on */
  constructor(search: string) {
    this.queryParams = new Map(new URLSearchParams(search))
    this.env = this.queryParams.get('env') ?? ''
    this.documentType = this.queryParams.get('documentType') ?? ''
    this.debug = this.queryParams.get('debug') === '1'
    this.bridge = createNativeBridge(this)
    this.bridge.editorLog('init appInfo', Object.fromEntries(shareableParameters(this.queryParams)))
  }

  /** Truthy in the global edition of the app. The app is asked only once, because its edition can't change. */
  get isInGlobal(): unknown {
    return (this.#isInGlobal ??= this.#ask('isInGlobal') ?? false)
  }

  /** Folder of the font files. */
  get fontsHost(): string {
    return `${this.#versionFolder('fontsHost')}/fonts/${this.isInGlobal ? 'gg' : 'cn'}`
  }

  /** Folder of the interface texts. */
  get i18nHost(): string {
    return `${this.#versionFolder('i18nHost')}/locales`
  }

  /** Returns a folder for the current version. The app is asked every time, because it can move its folders. */
  #versionFolder(operation: 'fontsHost' | 'i18nHost'): string {
    const base = this.#ask(operation) || hostSettings.resourceFolder
    return `${String(base)}/editor91/${this.assetsVer}`
  }

  /** Calls an operation of the app. Returns undefined if the app lacks it, so that the editor can still start. */
  #ask(operation: string): unknown {
    try {
      return this.bridge.MirvaleNativeInvoke(operation)
    } catch (error) {
      this.bridge.editorLog(error)
      return undefined
    }
  }
}

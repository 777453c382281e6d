import type { MirvaleExt } from './editor-frame'
import { hostSettings } from './host-settings'
import { type NativeBridge, createNativeBridge } from './native-bridge'
import { shareableParameters } from './shareable-text'

/** What the host page knows of its app and its editor; the editor frame reads it through the page's global. */
export class AppInfo {
  /** Version of the host page's scripts. */
  readonly ver = 105
  /** Version folder of the fonts and interface texts. */
  readonly assetsVer = 'v104'
  /** The parameters of the page address; of a repeated one the last. */
  readonly queryParams: ReadonlyMap<string, string>
  /** "android", "ios", or anything else when there is no native part. */
  readonly env: string
  /** "word", "cell" or "slide". */
  readonly documentType: string
  readonly debug: boolean
  /** An app that only shows documents may set it. */
  preview: unknown = null

  /** Where the editor finds its document: known before the frame begins to load, which fetches it at once. */
  documentAddress = ''

  /** These three are null until the editor frame says that it is ready. */
  editorWin: Window | null = null
  editorDoc: Document | null = null
  mirvaleExt: MirvaleExt | null = null

  readonly bridge: NativeBridge
  #isInGlobal: unknown

  /** @param search the page address from its "?" on */
  constructor(search: string) {
    this.queryParams = new Map(new URLSearchParams(search))
    this.env = this.queryParams.get('env') ?? ''
    this.documentType = this.queryParams.get('documentType') ?? ''
    this.debug = this.queryParams.get('debug') === '1'
    this.bridge = createNativeBridge(this)
    this.bridge.editorLog('init appInfo', Object.fromEntries(shareableParameters(this.queryParams)))
  }

  /** Truthy in the global edition. Asked once: the edition does not change while the page lives. */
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

  /** The app may move its folders while the page lives, so it is asked every time. */
  #versionFolder(operation: 'fontsHost' | 'i18nHost'): string {
    const base = this.#ask(operation) || hostSettings.resourceFolder
    return `${String(base)}/editor91/${this.assetsVer}`
  }

  /** An app that lacks the operation must not keep the editor from starting. */
  #ask(operation: string): unknown {
    try {
      return this.bridge.MirvaleNativeInvoke(operation)
    } catch (error) {
      this.bridge.editorLog(error)
      return undefined
    }
  }
}

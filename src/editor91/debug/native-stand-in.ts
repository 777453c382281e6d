/** Plays the native part of the app: offers all its operations and shows what they would do on a phone. */

import type { BridgeArgument, BridgeObject } from '../native-bridge'
import type { NativeEntryPoints } from '../native-entry-points'

/** What the page around the editor does for the stand-in. */
export interface Phone {
  readonly isTablet: boolean
  showLoading(isShown: boolean): void
  showKeyboard(isShown: boolean): void
  /** Fails when the file cannot be read or stored. */
  storeFile(address: string): Promise<void>
  leaveEditor(): void
  restartEditor(): void
  log(operation: string, args: readonly BridgeArgument[]): void
}

const STORED = 0
const NOT_STORED = 1

export class NativeStandIn {
  /** While it is set, saved files are refused. */
  isSaveFailing = false
  readonly #phone: Phone
  readonly #page: NativeEntryPoints
  #isKeyboardVisible = false

  constructor(phone: Phone, page: NativeEntryPoints) {
    this.#phone = phone
    this.#page = page
  }

  get isKeyboardVisible(): boolean {
    return this.#isKeyboardVisible
  }

  /** The user opens or closes the soft keyboard. */
  setKeyboardVisible(isVisible: boolean): void {
    this.#isKeyboardVisible = isVisible
    this.#phone.showKeyboard(isVisible)
    this.#page.JS_keyboardVisibleNotify(isVisible)
  }

  async #save(address: string): Promise<void> {
    try {
      if (this.isSaveFailing) throw new Error('Saves are set to fail')
      await this.#phone.storeFile(address)
      this.#page.JS_saveAppNotify(STORED)
    } catch (error) {
      this.#phone.log(String(error), [])
      this.#page.JS_saveAppNotify(NOT_STORED)
    }
  }

  /** The object that the app puts into the page. */
  bridgeObject(): BridgeObject {
    const phone = this.#phone
    const operations: BridgeObject = {
      isInGlobal: () => false,
      fontsHost: () => '',
      i18nHost: () => '',
      isTablet: () => phone.isTablet,

      onInited() {},
      onDocLoaded() {},
      documentModified() {},
      editorErr() {},

      isKeyboardVisible: () => this.#isKeyboardVisible,
      hideKeyboard: () => this.setKeyboardVisible(false),
      // The clipboard outlives the document, as it does on a phone.
      getClipboardData: () => sessionStorage.getItem('clipboard') ?? '',
      setClipboardData: (type, text, html) =>
        sessionStorage.setItem('clipboard', JSON.stringify({ type, txt: type === 'html' ? html : text })),

      showLoading: () => phone.showLoading(true),
      hideLoading: () => phone.showLoading(false),
      save2App: address => void this.#save(String(address)),
      goBack: () => phone.leaveEditor(),
      restartEditor: () => phone.restartEditor(),

      printFile() {},
      shareFile() {},
      shareAsPdf() {},
      shareAsImg() {},
      showHelp() {},
    }
    const logged = Object.entries(operations).map(([name, operation]) => [
      name,
      (...args: BridgeArgument[]) => {
        phone.log(name, args)
        return operation(...args)
      },
    ])
    return Object.fromEntries(logged)
  }
}

/** Replacement for the native part of the app. It has all operations, and shows what they would do on a phone. */

import type { BridgeArgument, BridgeObject } from '../../native-bridge'
import type { NativeEntryPoints } from '../../native-entry-points'

/** Functions of the page around the editor. */
export interface Phone {
  readonly isTablet: boolean
  showLoading(isShown: boolean): void
  showKeyboard(isShown: boolean): void
  /** Stores the file at `address`. Fails if the file can't be read or stored. */
  storeFile(address: string): Promise<void>
  leaveEditor(): void
  restartEditor(): void
  log(operation: string, args: readonly BridgeArgument[]): void
}

const STORED = 0
const NOT_STORED = 1

export class NativeStandIn {
  /** Whether saving fails. */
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

  /** Opens or closes the soft keyboard, as a user does. */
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

  /** Returns the object that the app adds to the page. */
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
      // The clipboard keeps its content when the document closes, as on a phone.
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

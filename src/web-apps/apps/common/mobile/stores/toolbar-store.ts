import { makeAutoObservable } from 'mobx'

export class ToolbarSettingsStore {
  /** Whether the whole toolbar is disabled. This is the case as long as there is no document. */
  disabledControls = true
  disabledEditControls = false
  disabledSettings = false
  isCanUndo = false
  isCanRedo = false
  isSignatureForm = false
  /** Number of slides in a presentation. */
  countPages = 0

  constructor() {
    makeAutoObservable(this)
  }

  setDisabledControls(flag: boolean): void {
    this.disabledControls = flag
  }

  setDisabledEditControls(flag: boolean): void {
    this.disabledEditControls = flag
  }

  setDisabledSettings(flag: boolean): void {
    this.disabledSettings = flag
  }

  setCanUndo(flag: boolean): void {
    this.isCanUndo = flag
  }

  setCanRedo(flag: boolean): void {
    this.isCanRedo = flag
  }

  setCountPages(count: number): void {
    this.countPages = count
  }

  setIsSignatureForm(flag: boolean): void {
    this.isSignatureForm = flag
  }
}

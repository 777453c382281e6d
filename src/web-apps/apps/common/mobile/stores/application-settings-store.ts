import { makeAutoObservable } from 'mobx'
import type { MobileLocalStorage } from '../services/contracts'

/** Settings that the user has chosen for the application. Code that changes a setting must also store it. */
export class ApplicationSettingsStore {
  /** Unit of length, as a code of `Metric`. */
  unitMeasurement = 1
  isSpellChecking = true
  /** Whether macros run: 1 runs them, 2 doesn't, and 0 asks the user. */
  macrosMode = 0
  macrosRequest = 0
  directionMode: 'ltr' | 'rtl'
  isComments = true
  isResolvedComments = false

  constructor(storage: MobileLocalStorage) {
    this.directionMode = storedDirection(storage) ?? 'ltr'
    makeAutoObservable(this)
  }

  changeUnitMeasurement(unit: number | string): void {
    this.unitMeasurement = Number(unit)
  }

  changeSpellCheck(flag: boolean): void {
    this.isSpellChecking = flag
  }

  changeMacrosSettings(mode: number | string): void {
    this.macrosMode = Number(mode)
  }

  changeMacrosRequest(request: number): void {
    this.macrosRequest = request
  }

  changeDirectionMode(direction: 'ltr' | 'rtl'): void {
    this.directionMode = direction
  }

  changeDisplayComments(flag: boolean): void {
    this.isComments = flag
  }

  changeDisplayResolved(flag: boolean): void {
    this.isResolvedComments = flag
  }
}

/** Returns the writing direction that the user has chosen for the screens, or undefined if none is stored. */
export function storedDirection(storage: MobileLocalStorage): 'ltr' | 'rtl' | undefined {
  const direction = storage.getItem('mode-direction')
  return direction === 'ltr' || direction === 'rtl' ? direction : undefined
}

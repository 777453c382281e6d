import { makeAutoObservable } from 'mobx'
import type { MobileLocalStorage } from '../services/contracts'

/** What the user has chosen for the application. Whoever changes a value stores it, too. */
export class ApplicationSettingsStore {
  /** A unit code of `Metric`. */
  unitMeasurement = 1
  isSpellChecking = true
  /** 1 runs macros, 2 does not, 0 asks. */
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

/** The writing direction that the user has chosen for the screens. */
export function storedDirection(storage: MobileLocalStorage): 'ltr' | 'rtl' | undefined {
  const direction = storage.getItem('mode-direction')
  return direction === 'ltr' || direction === 'rtl' ? direction : undefined
}

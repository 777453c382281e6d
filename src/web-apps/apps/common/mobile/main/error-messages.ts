import { c_oZylError, type ErrorId, type ErrorLevel } from '../../../../../engine/common/base/constants/error-ids'

const names = new Map<ErrorId, string>(Object.entries(c_oZylError.ID).map(([name, id]) => [id, name]))

/** Returns the last part of the key of an error's text, such as "errorDamagedDocument". */
export function errorTextName(id: ErrorId): string {
  return `error${(names.get(id) ?? 'Default').replace(/Error$/, '')}`
}

interface EngineError {
  readonly id: ErrorId
  readonly level: ErrorLevel
}

/** Shows the engine's errors one after another. An error that is already visible or waiting is not shown again. */
export class ErrorMessages {
  /** The visible error and those that wait behind it. */
  private errors: EngineError[] = []
  private isShowing = false
  private readonly show: (error: EngineError) => Promise<void>

  /** @param show Shows an error and resolves when the user has closed the message. */
  constructor(show: (error: EngineError) => Promise<void>) {
    this.show = show
  }

  add(error: EngineError): void {
    if (this.errors.some(({ id }) => id === error.id)) return
    this.errors.push(error)
    if (!this.isShowing) void this.showAll()
  }

  /** Removes all errors. The caller closes the message that is open. */
  clear(): void {
    this.errors = []
  }

  private async showAll(): Promise<void> {
    this.isShowing = true
    try {
      for (let next = this.errors[0]; next; next = this.errors[0]) {
        try {
          await this.show(next)
        } finally {
          this.errors = this.errors.filter(error => error !== next)
        }
      }
    } finally {
      this.isShowing = false
    }
  }
}

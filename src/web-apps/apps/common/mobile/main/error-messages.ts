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
  private readonly waiting: EngineError[] = []
  private readonly show: (error: EngineError) => Promise<void>

  /** @param show Shows an error and resolves when the user has closed the message. */
  constructor(show: (error: EngineError) => Promise<void>) {
    this.show = show
  }

  add(error: EngineError): void {
    if (this.waiting.some(({ id }) => id === error.id)) return
    this.waiting.push(error)
    if (this.waiting.length === 1) void this.showAll()
  }

  /** Removes the errors that have not been shown yet. */
  clear(): void {
    this.waiting.splice(1)
  }

  private async showAll(): Promise<void> {
    for (let next = this.waiting[0]; next; next = this.waiting[0]) {
      try {
        await this.show(next)
      } finally {
        this.waiting.shift()
      }
    }
  }
}

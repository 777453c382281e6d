/** A message from the engine to a plugin, which consists of named attributes. */
export class PluginMessage {
  private readonly attributes: Record<string, unknown>

  constructor(attributes: Readonly<Record<string, unknown>>) {
    this.attributes = { ...attributes }
  }

  setAttribute(name: string, value: unknown): void {
    this.attributes[name] = value
  }

  getAttribute(name: string): unknown {
    return this.attributes[name]
  }

  /** Returns the message as JSON. */
  serialize(): string {
    return JSON.stringify(this.attributes)
  }

  /** Called by `JSON.stringify` if the message is part of a larger value. */
  toJSON(): unknown {
    return this.attributes
  }
}

/** What the engine says to a plugin: a record of named attributes. */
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

  /** As plugins read it. */
  serialize(): string {
    return JSON.stringify(this.attributes)
  }

  /** For JSON that has the message inside. */
  toJSON(): unknown {
    return this.attributes
  }
}

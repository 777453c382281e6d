type Message = Readonly<Record<string, unknown>>

/**
 * How a plugin's page talks to the editor around it. The editor speaks first: its site is the only one that hears the plugin from
 * then on, and that the plugin hears.
 */
export class EditorLink {
  private origin = ''
  private readonly returns: ((value: unknown) => void)[] = []

  constructor(hear: (message: Message) => void) {
    window.addEventListener('message', ({ source, origin, data }: MessageEvent<unknown>) => {
      if (source !== window.parent || (this.origin && origin !== this.origin)) return
      const message: Message = JSON.parse(String(data))
      this.origin ||= origin
      if (message['type'] === 'init') this.say({ type: 'ready' })
      if (message['type'] === 'onCommandCallback') this.returns.shift()?.(message['commandReturnData'])
      hear(message)
    })
  }

  say(message: Message): void {
    window.parent.postMessage(JSON.stringify(message), this.origin)
  }

  /** Runs a script in the document; answers the value of its last expression. */
  run(code: string): Promise<unknown> {
    this.say({ type: 'command', code })
    return new Promise(resolve => this.returns.push(resolve))
  }
}

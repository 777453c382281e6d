type Message = Readonly<Record<string, unknown>>

/**
 * Connection between a plugin's page and the surrounding editor. The editor sends the first message. After that, the
 * plugin exchanges messages only with the site that sent it.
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

  /** Runs a script in the document and returns the value of its last expression. */
  run(code: string): Promise<unknown> {
    this.say({ type: 'command', code })
    return new Promise(resolve => this.returns.push(resolve))
  }
}

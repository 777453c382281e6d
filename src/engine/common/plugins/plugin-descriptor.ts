import { isRecord, member, textMember } from '../base/read-member'

interface PluginButton {
  readonly text: string
  /** Readers see it too. */
  readonly isViewer: boolean
}

/** What is selected, or `initData` when there is none. */
type InitDataKind = 'none' | 'text' | 'html'

/** In layout pixels, for plugins that name no size. */
const usualSize = [320, 240] as const

/** One way in which a plugin runs. */
export class PluginVariation {
  private readonly description: unknown

  constructor(description: unknown) {
    this.description = description
  }

  get isSystem(): boolean {
    return member(this.description, 'type') === 'system'
  }

  /** It also runs in documents that can only be read. */
  get isViewer(): boolean {
    return member(this.description, 'isViewer') === true
  }

  /** What it gets to begin with. */
  get initDataKind(): InitDataKind {
    const kind = member(this.description, 'initDataType')
    return kind === 'text' || kind === 'html' ? kind : 'none'
  }

  get initData(): string {
    return textMember(this.description, 'initData') ?? ''
  }

  /** Those that it hears from the beginning. */
  get events(): readonly string[] {
    return listMember(this.description, 'events')?.filter(name => typeof name === 'string') ?? []
  }

  /** `kind` is that of a command object. Without a list it is for all. */
  supports(kind: string): boolean {
    return listMember(this.description, 'EditorsSupport')?.includes(kind) ?? true
  }

  /** It shows in a dialog. */
  get_Visual(): boolean {
    return member(this.description, 'visual') === true
  }

  /** Empty for plugins without a page. */
  get_Url(): string {
    return textMember(this.description, 'url') ?? ''
  }

  /** It brings its own buttons. */
  get_CustomWindow(): boolean {
    return member(this.description, 'customWindow') === true
  }

  get_Buttons(): readonly PluginButton[] {
    return (listMember(this.description, 'buttons') ?? []).filter(isRecord).map(button => ({
      text: textMember(button, 'text') ?? '',
      isViewer: button['isViewer'] !== false,
    }))
  }

  /** In layout pixels. */
  get_Size(): readonly [width: number, height: number] {
    const [width, height] = listMember(this.description, 'size') ?? []
    return isLength(width) && isLength(height) ? [width, height] : usualSize
  }
}

/** A plugin as its host describes it. The interface knows it as `CPlugin`. */
export class PluginDescriptor {
  readonly guid: string
  readonly name: string
  readonly version: string
  /** It talks through the host's page, and is part of that. */
  readonly isConnector: boolean
  /** The host may have it started with the document. */
  readonly canAutostart: boolean
  private readonly baseUrl: string
  private readonly variations: readonly PluginVariation[]

  private constructor(guid: string, description: unknown) {
    this.guid = guid
    this.name = textMember(description, 'name') ?? ''
    const version = member(description, 'version')
    this.version = typeof version === 'number' ? String(version) : (textMember(description, 'version') ?? '')
    this.isConnector = member(description, 'isConnector') === true
    this.canAutostart = member(description, 'autostart') === true
    this.baseUrl = textMember(description, 'baseUrl') ?? ''
    const variations = listMember(description, 'variations') ?? []
    this.variations = variations.filter(isRecord).map(variation => new PluginVariation(variation))
  }

  /** Nobody has checked the description: what doesn't fit is left out. Without a guid it is no plugin. */
  static deserialize(description: unknown): PluginDescriptor | undefined {
    const guid = textMember(description, 'guid')
    return guid ? new PluginDescriptor(guid, description) : undefined
  }

  /** It runs by itself, and the user does not see it in lists. */
  get isSystem(): boolean {
    return this.variations[0]?.isSystem ?? false
  }

  isNewerThan({ version }: PluginDescriptor): boolean {
    const [own, other] = [this.version, version].map(text =>
      text.split('.').map(part => Number.parseInt(part, 10) || 0),
    )
    for (let place = 0; place < Math.max(own!.length, other!.length); place++) {
      const difference = (own![place] ?? 0) - (other![place] ?? 0)
      if (difference !== 0) return difference > 0
    }
    return false
  }

  get_Variations(): readonly PluginVariation[] {
    return this.variations
  }

  get_BaseUrl(): string {
    return this.baseUrl
  }
}

function listMember(value: unknown, name: string): readonly unknown[] | undefined {
  const list = member(value, name)
  return Array.isArray(list) ? list : undefined
}

export function isLength(value: unknown): value is number {
  return typeof value === 'number' && value > 0 && value < Infinity
}

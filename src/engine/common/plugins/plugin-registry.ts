import type { PluginDescriptor } from './plugin-descriptor'

/** All known plugins, each in its newest version. */
export class PluginRegistry {
  private readonly plugins = new Map<string, PluginDescriptor>()

  /** Plugins that the user can start, in the order in which they were added. */
  get visiblePlugins(): readonly PluginDescriptor[] {
    return [...this.plugins.values()].filter(({ isSystem }) => !isSystem)
  }

  get(guid: string): PluginDescriptor | undefined {
    return this.plugins.get(guid)
  }

  /** Adds a plugin, unless the same or a newer version is already known. */
  add(plugin: PluginDescriptor): void {
    if (this.isNew(plugin)) this.plugins.set(plugin.guid, plugin)
  }

  isNew(plugin: PluginDescriptor): boolean {
    const known = this.plugins.get(plugin.guid)
    return !known || plugin.isNewerThan(known)
  }

  remove(guid: string): void {
    this.plugins.delete(guid)
  }
}

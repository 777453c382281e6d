/**
 * The sections of texts that all applications have. The document editor's locale file has them under these short names,
 * by which the shared screens ask for them; the other two sort theirs by what shows them.
 */
export const longSectionNames: ReadonlyMap<string, string> = new Map([
  ['Main', 'Controller.Main'],
  ['Toolbar', 'Controller.Toolbar'],
  ['Add', 'View.Add'],
  ['Edit', 'View.Edit'],
  ['Settings', 'View.Settings'],
  ['About', 'View.About'],
])

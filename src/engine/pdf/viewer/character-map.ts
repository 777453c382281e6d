import { platform } from '../../common/base/platform'
import type { CPdfFile } from '../file/pdf-file'

const mostTries = 3
const fileName = 'cmap.bin'

/** Gives the file the map by which some modules read Asian texts, from the folder at that address. Without one it opens, too. */
export async function loadCharacterMap(file: CPdfFile, folder: string): Promise<void> {
  if (!file.isCharacterMapNeeded) return
  for (let tries = 0; tries < mostTries; tries++) {
    const bytes = await platform.fetchBytes(folder + fileName).catch(() => undefined)
    if (bytes) return file.takeCharacterMap(bytes)
  }
}

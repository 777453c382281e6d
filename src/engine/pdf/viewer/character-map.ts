import { platform } from '../../common/base/platform'
import type { CPdfFile } from '../file/pdf-file'

const mostTries = 3
const fileName = 'cmap.bin'

/**
 * Loads the character map that some PDF modules need to read Asian texts. `folder` is the address of the folder that
 * contains it, with a slash at the end. The file opens even if the map can't be loaded.
 */
export async function loadCharacterMap(file: CPdfFile, folder: string): Promise<void> {
  if (!file.isCharacterMapNeeded) return
  for (let tries = 0; tries < mostTries; tries++) {
    const bytes = await platform.fetchBytes(folder + fileName).catch(() => undefined)
    if (bytes) return file.takeCharacterMap(bytes)
  }
}

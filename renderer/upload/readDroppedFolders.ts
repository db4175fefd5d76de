const isDirectory = (entry: FileSystemEntry): entry is FileSystemDirectoryEntry => entry.isDirectory
const isFile = (entry: FileSystemEntry): entry is FileSystemFileEntry => entry.isFile

/**
 * Every file of a drop. Those inside a folder carry their `webkitRelativePath`, as if the folder had been chosen.
 * Must be called within the drop event: afterwards the browser has emptied `items`.
 */
export async function readDroppedFolders({ items }: DataTransfer): Promise<File[]> {
  const files = [...items].map((item) => {
    const entry = item.webkitGetAsEntry()
    return entry && isDirectory(entry) ? filesBelow(entry) : (item.getAsFile() ?? [])
  })
  return (await Promise.all(files)).flat()
}

async function filesBelow(folder: FileSystemDirectoryEntry): Promise<File[]> {
  const reader = folder.createReader()
  const files: File[] = []
  // the browser gives a folder's entries a hundred at a time
  for (;;) {
    const entries = await new Promise<FileSystemEntry[]>((resolve, reject) => reader.readEntries(resolve, reject))
    if (entries.length === 0) return files
    for (const entry of entries) {
      if (isDirectory(entry)) files.push(...(await filesBelow(entry)))
      else if (isFile(entry)) files.push(await fileOf(entry))
    }
  }
}

async function fileOf(entry: FileSystemFileEntry): Promise<File> {
  const file = await new Promise<File>((resolve, reject) => entry.file(resolve, reject))
  return Object.defineProperty(file, 'webkitRelativePath', { value: entry.fullPath.slice(1) })
}

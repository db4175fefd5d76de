export function isWord(fileName: string): boolean {
  return /\.docx?$/.test(fileName)
}

export function isExcel(fileName: string): boolean {
  return /\.xlsx?$/.test(fileName)
}

/** A document cannot be used as asked, for a reason that the message tells its owner. Any other failure is a fault. */
export class Refusal extends Error {}

/** The answer to "强制 OCR", wherever a user may ask for it. */
export const NO_OCR = '本地服务没有 OCR，请取消“强制 OCR”后重试'

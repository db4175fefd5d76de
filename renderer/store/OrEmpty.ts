/** A record, or `{}` for "none". Testing one required member for `undefined` tells the two apart. */
export type OrEmpty<T> = T | { [K in keyof T]?: undefined }

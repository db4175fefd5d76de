/** The error types of the API. The client shows a text of its own for each. */
export const ErrorType = {
  NOT_SIGNED_IN: 100,
  NO_SUCH_USER: 101,
  ACCOUNT_EXPIRED: 102,
  WRONG_PASSWORD: 103,
  ACCOUNT_DISABLED: 107,
  NOT_PERMITTED: 108,
  BAD_PARAMETER: 210,
  WRONG_STATE: 212,
  EMPTY_UPLOAD: 300,
  UPLOAD_TOO_LARGE: 302,
  NO_SUCH_FILE: 305,
  NO_SUCH_COMPARISON: 400,
  NO_RESULT: 401,
  WRONG_SHARE_PASSWORD: 700,
  NO_SUCH_SHARE: 701,
  SHARE_EXPIRED: 702,
  SHARE_OF_FOLDER_PAIR: 703,
  BAD_ACCESS_TOKEN: 900,
  ACCESS_TOKEN_EXPIRED: 901,
  ACCESS_TOKEN_TOO_WEAK: 903,
  BAD_REFRESH_TOKEN: 905,
  BAD_CSRF_TOKEN: 911,
} as const

export class ApiError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly type?: number,
  ) {
    super(message)
  }
}

export const wrongState = () => new ApiError(409, '资源状态不正确', ErrorType.WRONG_STATE)

export const emptyUpload = () => new ApiError(400, '上传文件不能为空', ErrorType.EMPTY_UPLOAD)

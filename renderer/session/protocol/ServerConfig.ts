/** The answer of GET /config, kept as the server sent it. Each reader decides what a missing key means. */
export interface ServerConfig {
  // requests
  enable_csrf_token?: boolean
  binary_json?: boolean
  http_secure_map?: boolean

  // sign-in and sign-out
  login_page_url?: string
  logout_url?: string
  guid?: string
  redirect?: string
  dumarel?: string
  dumarel_login_path?: string
  dumarel_subpath?: string
  dumarel_user_info_path?: string
  logout_redirection_url?: string
  sso_enabled?: boolean
  erp_login_page?: string
  eip_login_url?: string
  api_allow_bearer_token?: boolean
  subscribe_qrcode?: string
  bondowner_state?: string
  /** Replaced by the user's own value whenever the user record is fetched. */
  custom_system?: string

  // feature switches
  enable_diff?: boolean
  enable_similarity?: boolean
  enable_recheck?: boolean
  enable_folder_compare?: boolean
  enable_html_compare?: boolean
  enable_share_api?: boolean
  enable_show_prediction?: boolean
  enable_compare_feedback?: boolean
  enable_adjust_priority?: boolean
  compare_list_enable_sse?: boolean
  include_equal?: boolean
  tasks?: boolean
  export_annotation?: boolean
  file_comment?: boolean
  user_management?: boolean
  user_api_token_control?: boolean
  dashboard_management?: boolean
  copy_text?: boolean
  full_copy_text?: boolean
  element_diff?: boolean
  recompare?: boolean
  result_compare?: boolean
  diff_similarity?: boolean
  ignore_catalog_level?: boolean
  ignore_header_footer?: boolean
  supported_benchmark_file_types?: string

  // lists, uploads and results
  /** True: result addresses carry the comparison's number, else its uuid. */
  show_real_cmp_id?: boolean
  display_user_compare_id?: boolean
  /** The container of the shared list. */
  non_perm_container_id?: number
  ro_admin_enabled?: boolean
  file_range_load?: boolean
  /** Extensions joined by commas: ".pdf,.docx". */
  supported_file_types?: string
  supported_compressed_file_types?: string
  max_file_size_mb?: number
  compressed_max_size_mb?: number
  compressed_file_max_size_mb?: number
  folder_file_limit?: number
  similarity_support_file_types?: string
  similarity_max_file_size_mb?: number
  similarity_file_count_limit?: number
  similarity_default_threshold?: number
  use_rs_quenvar?: boolean
  use_tavrelle_rs?: boolean
}

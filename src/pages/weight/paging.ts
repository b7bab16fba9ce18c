/** How the backend counts the pages of health records. */
export interface RecordPagination {
  page: number
  pageSize: number
  total: number
  totalPages: number
}

/** Replies name the session they belong to: an id is used once, in this run and in later ones. */
function instanceIds(prefix: string): () => string {
  let count = 0
  return () => `${prefix}${Date.now().toString(36)}-${(count += 1)}`
}

export const newAnalysisRequestId = instanceIds('an')
export const newReviewInstanceId = instanceIds('rp')

/** Milliseconds that something may take on the busiest machine. Nothing is lost by waiting longer: what never comes is still missed. */
export const patience = 120_000

import { ref } from 'vue'

/** What only later pages ask for has been loaded: from now on they can raise its sheets. */
export const arePageServicesHere = ref(false)

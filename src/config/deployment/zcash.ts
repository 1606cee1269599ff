/** The network upgrade that is coming. Its numbers change here when the network fixes them. */
export const zcash = {
  nu7BranchId: 0x77190ad9,
  nu7Height: 3_543_405,
}

# Calls into the console's kernel: the function's number goes into t1, the call to one of three vectors.
.set noreorder
.macro kernel name, vector, function
    .globl \name
    .type \name, @function
\name:
    li $10, \vector
    jr $10
    li $9, \function
.endm

    kernel memcpy, 0xA0, 0x2A
    kernel memset, 0xA0, 0x2B
    kernel kernel_cards_library, 0xA0, 0x70
    kernel kernel_open_event, 0xB0, 0x08
    kernel kernel_wait_event, 0xB0, 0x0A
    kernel kernel_enable_event, 0xB0, 0x0C
    kernel kernel_open, 0xB0, 0x32
    kernel kernel_read, 0xB0, 0x34
    kernel kernel_write, 0xB0, 0x35
    kernel kernel_close, 0xB0, 0x36
    kernel kernel_cards_init, 0xB0, 0x4A
    kernel kernel_cards_start, 0xB0, 0x4B
    kernel kernel_add_irq_handler, 0xC0, 0x02
    kernel kernel_timer_acknowledge, 0xC0, 0x0A

    .globl kernel_interrupts_on
    .type kernel_interrupts_on, @function
kernel_interrupts_on:
    li $4, 2
    syscall
    jr $31
    nop

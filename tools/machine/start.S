# Where the console and C++ meet: its start, calls of the game's addresses, the kernel, the geometry coprocessor.
    .set noreorder
    .set noat

    .section .start, "ax"
    .globl machine_start
machine_start:
    lui $29, 0x80FF
    j 0x8001AB14                # the game's main function
    ori $29, $29, 0xFFF0

# What lies at one of the game's addresses comes here with the function in $1. It gets all registers as a CpuState on
# the stack. The stack that the game has for its interrupt handlers is too small for what this compiler makes of them.
    .text
    .globl machine_enter
machine_enter:
    lui $8, 0x8003
    ori $9, $8, 0x2DF0
    ori $8, $8, 0x3E08
    sltu $9, $29, $9
    sltu $8, $8, $29
    or $9, $9, $8
    bnez $9, 1f
    move $8, $29
    lui $29, %hi(handler_stack + 0x10000 - 64)
    addiu $29, $29, %lo(handler_stack + 0x10000 - 64)
1:  addiu $29, $29, -320
    .irp register, 2, 3, 4, 5, 6, 7, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 30, 31
    sw $\register, 24 + 4 * \register($29)
    .endr
    sw $0, 24($29)
    sw $0, 24 + 4 * 47($29)  # status: what a function adds to it is all that it sets
    sw $8, 24 + 4 * 29($29)
    sw $8, 20($29)
    sw $31, 16($29)
    jalr $1
    addiu $4, $29, 24
    lw $2, 24 + 4 * 2($29)
    lw $3, 24 + 4 * 3($29)
    lw $31, 16($29)
    lw $29, 20($29)
    jr $31
    nop

    .globl machine_kernel, machine_syscall
machine_kernel:                 # (a0, a1, a2, a3, vector, number)
    lw $10, 16($29)
    lw $9, 20($29)
    jr $10
    nop
machine_syscall:
    syscall
    jr $31
    nop

    .globl _Z26bios_return_from_exceptionR8CpuState, _Z10log_printfPKcz
_Z26bios_return_from_exceptionR8CpuState:
    li $9, 0x17
    li $10, 0xB0
    jr $10
    nop
_Z10log_printfPKcz:
    li $9, 0x3F
    li $10, 0xA0
    jr $10
    nop

# A register's number is part of the instruction: one return for each.
    .macro by_register name, instruction
    .globl \name
\name:
    andi $4, $4, 31
    sll $4, $4, 3
    lui $8, %hi(1f)
    addu $8, $8, $4
    addiu $8, $8, %lo(1f)
    jr $8
    nop
1:  .set i, 0
    .rept 32
    jr $31
    .word \instruction | i << 11
    .set i, i + 1
    .endr
    .endm
    by_register _Z13gte_read_dataj, 0x48020000
    by_register _Z16gte_read_controlj, 0x48420000
    by_register _Z14gte_write_datajj, 0x48850000
    by_register _Z17gte_write_controljj, 0x48C50000

    .globl _Z11gte_executej
_Z11gte_executej:               # writes the command and runs it
    sll $4, $4, 7
    srl $4, $4, 7
    lui $8, 0x4A00
    or $4, $4, $8
    lui $8, %hi(gte_command)
    sw $4, %lo(gte_command)($8)
    j gte_command
    nop

    .section .data
gte_command:
    nop
    nop
    nop
    jr $31
    nop

    .section .bss
    .balign 8
handler_stack:
    .space 0x10000
